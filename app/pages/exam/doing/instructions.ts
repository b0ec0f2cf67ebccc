import type { ExamQuestion } from '../../../utils/exam/questions/examQuestion';
import { withoutBlanks } from '../../../utils/text/withoutBlanks';

const NUMBERED_PROBLEM = '(?:問題|问题|もんだい)\\s*[0-9０-９]+';
const CODED_GROUP = '(?:vocab|vocabulary|grammar|reading|listen|listening|group)[-_ ]?[0-9０-９]*';
const CODED_LENGTH = 'cloze|(?:short|medium)\\d+|long\\w*';
const BARE_LABEL = new RegExp(
  `^(?:(?:筆記|聴解)\\s*[:：]?\\s*)?(?:${NUMBERED_PROBLEM}|${CODED_GROUP}|${CODED_LENGTH})\\s*[.．、:：]?$`,
  'i',
);

const CHOOSE = '(?:選びなさい|選んでください|えらびなさい|えらなさい)';
const ENDS_IN_CHOICE = new RegExp(`から(?:一つ|ひとつ|[１1]つ)${CHOOSE}[。．.]?$`);
const SENTENCE_BEFORE_CHOICE = new RegExp(`[。．.].+${CHOOSE}`);
const FOUR_CHOICES = /[1１].*[2２].*[3３].*[4４]/;
const LONGEST_INSTRUCTION = 160;

/** The title of the question's set; empty where it is only a label, or says what stem or passage say already. */
export function inlineDescription(question: Pick<ExamQuestion, 'set_title' | 'passage_text'>, stem: string): string {
  const title = question.set_title.trim();
  const repeats = title === stem || withoutBlanks(question.passage_text).includes(withoutBlanks(title));
  return repeats || BARE_LABEL.test(title) ? '' : title;
}

/** Whether a passage is nothing to read, only the one sentence that says to choose one of four. */
export function isInstructionOnly({
  passage_text,
  passage_html,
}: Pick<ExamQuestion, 'passage_text' | 'passage_html'>): boolean {
  const text = passage_text.trim() || passage_html.replace(/<[^>]*>/g, ' ').trim();
  if (text.length > LONGEST_INSTRUCTION || /<\s*(?:img|table|audio|video)\b/i.test(passage_html)) return false;
  const sentence = withoutBlanks(text);
  return ENDS_IN_CHOICE.test(sentence) && FOUR_CHOICES.test(sentence) && !SENTENCE_BEFORE_CHOICE.test(sentence);
}
