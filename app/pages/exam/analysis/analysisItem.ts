/*
 * Turns one answered question into what the analysis page shows of it. `mapItem` first settles
 * whether the printed option labels belong to this paper, because both the options and the two
 * answer texts depend on it. It then has the source analysis checked, spreads the outcome into the
 * result, and uses its status to decide whether the plain analysis text may be shown as a note.
 */
import type { ScoredQuestion } from '../../../../contract/exam/results';
import { firstNumber, hasField } from '../../../utils/exam/questions/itemFields';
import { formatAnswerForDisplay } from '../../../utils/exam/questions/questionOptions';
import { originalOptionLabel, readOptionLabelFields } from '../../../utils/exam/snapshots/optionLabels';
import { type SourceAnalysisCheck, validateSourceAnalysisSnapshot } from './sourceAnalysis';
import { type FieldsOf, recordsOf, textIn, wordIn } from '../../../utils/records/fields';
import type { AnalysisRow } from './analysisRows';

interface AnalysisOption {
  key: string;
  displayLabel: string;
  text: string;
  html: string;
  explanation: string;
  isCorrect: boolean;
  isMine: boolean;
}

/** A question with all that is said about it. Only the one on screen is made, as its snapshots are costly to check. */
export interface AnalysisItem extends SourceAnalysisCheck {
  stem: string;
  stemHtml: string;
  illustrations: unknown;
  options: AnalysisOption[];
  /** The labels that the paper printed do not belong to this question, and no other may take their place. */
  hasInvalidLabels: boolean;
  userAnswerText: string;
  correctAnswerText: string;
  isSubjective: boolean;
  isWrong: boolean;
  /** The lines of the text analysis. */
  notes: string[];
  /** `url` is empty while the learner may not see it. */
  video: { url: string; isVipOnly: boolean } | null;
}

const SUBJECTIVE_TYPES = ['writing', 'essay', 'translation', 'translate'];

export function mapItem({ record, paperId }: AnalysisRow): AnalysisItem {
  // Whatever number other than 0 `firstNumber` reads from the field counts as yes, so the server
  // may send a count as well as a flag.
  const holds = (name: keyof AnalysisRow['record']): boolean => firstNumber(record[name]) !== 0;
  const labels = readOptionLabelFields(record);
  const { original_option_labels: printed, original_option_label_owner: owner } = labels;
  // Labels that name no owner pass: `paperId` is then compared with itself. An owner of paper 13
  // on a row of paper 12 makes them invalid.
  const hasInvalidLabels =
    labels.original_option_label_status === 'invalid' || (owner?.paper_id ?? paperId) !== paperId;

  const options = recordsOf<FieldsOf<ScoredQuestion['options'][number], 'option_html'>>(record.options).map(
    (option, index) => ({
      key: textIn(option, 'key'),
      displayLabel: originalOptionLabel(textIn(option, 'key'), index, printed, owner, record.options),
      text: textIn(option, 'text'),
      html: textIn(option, 'html', 'option_html'),
      explanation: textIn(option, 'explanation'),
      isCorrect: firstNumber(option.is_correct) !== 0,
      isMine: firstNumber(option.is_mine) !== 0,
    }),
  );
  // Reads `options`, so it must be called after they are built. Invalid labels give a dash before
  // anything else is tried, as a letter could then point to the wrong option. With printed labels
  // the stored key is translated into the label of its option; a key that no option has gives a
  // dash too, not the raw key.
  const answerText = (name: 'user_answer' | 'correct_answer'): string => {
    const answer = wordIn(record, name);
    if (hasInvalidLabels) return '—';
    if (!printed || !answer) return formatAnswerForDisplay(record[name], record);
    return options.find(({ key }) => key === answer)?.displayLabel ?? '—';
  };

  const source = validateSourceAnalysisSnapshot(record, paperId);
  const [keywords, approach] = [textIn(record, 'keywords'), textIn(record, 'solution_approach')];
  // The plain text is the last resort. It stays out when there are keywords or an approach, and
  // also when the source analysis is `invalid`, not just when it is `valid`.
  const plain = keywords || approach || source.sourceAnalysisStatus !== 'absent' ? '' : textIn(record, 'analysis');
  // The flag or the type is enough. A subjective question is never marked wrong, whatever
  // `is_right` says.
  const isSubjective = holds('is_subjective') || SUBJECTIVE_TYPES.includes(textIn(record, 'question_type'));
  // The address is dropped here, so a page that draws this item cannot play a video that the
  // server has not released.
  const video = { url: holds('can_view_video') ? textIn(record, 'video_url') : '', isVipOnly: holds('is_vip_only') };
  return {
    ...source,
    options,
    hasInvalidLabels,
    isSubjective,
    stem: textIn(record, 'prompt'),
    stemHtml: textIn(record, 'prompt_html'),
    illustrations: hasField(record, 'illustrations') ? record.illustrations : [],
    userAnswerText: answerText('user_answer'),
    correctAnswerText: answerText('correct_answer'),
    isWrong: !isSubjective && !holds('is_right'),
    notes: [keywords && `【关键词】${keywords}`, approach && `【解题思路】${approach}`, plain].filter(Boolean),
    video: holds('has_video') ? video : null,
  };
}
