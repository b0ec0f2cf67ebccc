/*
 * Shapes a question for the app in two ways: as a row of a session, joined with the learner's
 * standing, and as an explanation with the answer and analysis. The setting decides what a row
 * holds back while a session runs, and hasSnapshots keeps printed labels and underlined analyses
 * out of drills in both shapes. Figures are added to a row in every mode, as long as the item has
 * some.
 */
import { isSubjective, type ItemKind } from '../../../contract/exam/paper';
import type {
  Flag,
  OpenExplanation,
  QuestionTypes,
  SessionMode,
  SessionQuestion,
  ShownOption,
} from '../../../contract/exam/session';
import type { Question } from '../bank/question';
import { illustrationsOf, sourceFigureFields } from './pictures';
import { analysisHtmlOf, optionLabelFields } from './snapshots';

/** What of a session decides how its questions are shown. */
export interface Setting {
  /**
   * The value 'special' is a drill; 'full' is the one mode in which a running session withholds
   * the model essay.
   */
  mode: SessionMode;
  running: boolean;
  /** The one section that all questions of a drawn drill claim, whichever papers they come from; else 0. */
  drawnSectionId: number;
}

/** A question at its number in a session, with what the learner has done to it. */
interface Standing {
  no: number;
  answer: string;
  marked: boolean;
  /**
   * Zero means that there is no favourite, because is_favorited is derived from this number.
   */
  favoriteId: number;
  optionListId: number;
}

/**
 * Goes by truthiness: 0, an empty string, null and undefined give 0, while any other string gives
 * 1, even '0'.
 */
export const flag = (value: unknown): Flag => (value ? 1 : 0);

/**
 * Translation and essay share one way of input and differ in question_type alone. The satisfies
 * clause makes a new ItemKind fail to compile until it has an entry here.
 */
export const questionTypes = {
  choice: { question_type: 'choice_single', interaction_type: 'choice_single' },
  gap: { question_type: 'fill_blank', interaction_type: 'fill_blank' },
  translation: { question_type: 'translation', interaction_type: 'free_text' },
  essay: { question_type: 'writing', interaction_type: 'free_text' },
} as const satisfies Record<ItemKind, QuestionTypes>;

/** Snapshots name their paper, and a drill is none. */
export const hasSnapshots = ({ mode }: Pick<Setting, 'mode'>): boolean => mode !== 'special';

/**
 * Answers 'a' and 'b' become 'a / b'; an item without answers gives an empty string.
 */
export const correctAnswerOf = ({ item }: Question): string => item.answers.join(' / ');

function optionsOf({ item }: Question, setting: Setting): ShownOption[] {
  // Fields are picked by name because an option also has a remark, which explanationOf hands out
  // as the explanation and which must not slip into a row. For heard items of a running session
  // the html is emptied along with the text, or the wording would still reach the phone. The
  // second option then reads '2' in a drill and is blank elsewhere.
  return item.options.map(({ key, text, html }, index) => {
    if (!item.heard || !setting.running) return { key, text, html };
    // Without printed labels the page shows letters, while the recording calls numbers.
    return { key, text: hasSnapshots(setting) ? '' : String(index + 1), html: '' };
  });
}

export function questionRow(question: Question, standing: Standing, setting: Setting): SessionQuestion {
  const { paper, section, set, item } = question;
  // Only an essay has a model, and only a full exam that is still running withholds it; a running
  // drill shows it.
  const showsModel = item.kind === 'essay' && !(setting.mode === 'full' && setting.running);
  return {
    question_no: standing.no,
    question_item_id: item.id,
    section_id: setting.drawnSectionId || section.id,
    section_code: section.code,
    section_name: section.name,
    section_intro: section.intro,
    section_guides: setting.drawnSectionId ? [] : set.guides,
    set_id: set.id,
    set_title: set.title,
    set_material: { set_id: set.id, title: set.title, passage_text: set.passage.text, passage_html: set.passage.html },
    ...questionTypes[item.kind],
    renderer_type: set.renderer,
    item_stem: item.stem.text,
    item_stem_html: item.stem.html,
    illustrations: illustrationsOf(paper.id, item.pictures),
    options: optionsOf(question, setting),
    option_list_id: standing.optionListId,
    is_subjective: flag(isSubjective(item)),
    question_score: item.points,
    user_answer: standing.answer,
    is_marked: flag(standing.marked),
    is_favorited: flag(standing.favoriteId),
    favorite_id: standing.favoriteId,
    ...sourceFigureFields(question),
    ...(hasSnapshots(setting) && optionLabelFields(question)),
    ...(showsModel && {
      reference_example: correctAnswerOf(question),
      reference_example_origin: 'source_analysis',
      source_scoring_guidance: item.approach,
    }),
  };
}

/** The passage of a listening question is its transcript. */
function passageOf({ set: { passage, script } }: Question): OpenExplanation['passage'] {
  // Without a script the question is no listening question, and its printed passage goes out
  // unchanged.
  if (script.length === 0) return passage;
  // Speakers and line types are dropped. Lines 'A' and 'B' give the text 'A', a line break and
  // 'B', beside two sentences that keep their translations.
  const sentences = script.map(({ jp_text, zh_text }) => ({ jp_text, zh_text }));
  return { text: sentences.map(({ jp_text }) => jp_text).join('\n'), html: '', sentences };
}

/**
 * Takes the mode but not whether the session runs, and includes the correct answer every time.
 * Holding it back during an exam is therefore up to the caller.
 */
export function explanationOf(
  question: Question,
  setting: Pick<Setting, 'mode'>,
): Pick<OpenExplanation, 'locked' | 'passage' | 'stem' | 'answer'> {
  const { item } = question;
  // The html version is worth sending only if something is underlined; otherwise the plain
  // analysis stands alone.
  const underlined = hasSnapshots(setting) && item.analysis_underlines.length > 0;
  return {
    locked: false,
    passage: passageOf(question),
    stem: item.stem,
    answer: {
      options: item.options.map(({ remark, ...option }) => ({ ...option, explanation: remark })),
      correct_answer: correctAnswerOf(question),
      analysis: item.analysis,
      keywords: item.keywords,
      solution_approach: item.approach,
      ...(underlined && { source_analysis_status: 'valid', analysis_html: analysisHtmlOf(question) }),
      ...(hasSnapshots(setting) && optionLabelFields(question)),
    },
  };
}
