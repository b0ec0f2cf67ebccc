import type { ExamType } from '../../../contract/exam/examTypes';
import type { PaperSet, ScriptLine } from '../../../contract/exam/paper';
import type { Script } from '../../speech/recording';

/** By level; the other exams are spoken as for N3. */
const paces: Readonly<Record<string, number>> = { N5: 0.82, N4: 0.86, N3: 0.92, N2: 0.96, N1: 1 };
const OTHER_PACE = 0.92;

/** Long enough to look up from the tap that began the recording. */
const LEAD_MS = 1200;

const pausesMs = {
  /** Between lines of one kind, and where another kind begins. */
  line: 600,
  change: 1400,
  choice: 1100,
  /** To read the printed options, once the question is known. */
  reading: 4000,
  repeat: 2500,
  /** For each question. */
  printedAnswer: 7000,
  heardAnswer: 5000,
} as const;

interface ListeningScript {
  /** Its texts still hold the readings that their writer stated. */
  script: Script;
  /** For each line of the set, the line of the script as which it is first heard. */
  firstHeard: number[];
}

/** What is spoken for a set, and the silences between. With `twice`, the dialogue is repeated before the question that follows it. */
export function listeningScriptOf(
  { script: written, items }: Pick<PaperSet, 'script' | 'items'>,
  { level }: ExamType,
  twice: boolean,
): ListeningScript {
  const isDialogue = ({ line_type }: ScriptLine): boolean => line_type === 'dialogue';
  const end = written.findLastIndex(isDialogue) + 1;
  const again = twice && end > 0 ? written.slice(written.findIndex(isDialogue), end) : [];
  const heard = [...written.slice(0, end), ...again, ...written.slice(end)];
  const answersMs = items.reduce((sum, item) => sum + pausesMs[item.heard ? 'heardAnswer' : 'printedAnswer'], 0);
  const hasPrintedOptions = items.some((item) => !item.heard);

  const pauseAfter = ({ line_type: type }: ScriptLine, index: number): number => {
    const next = heard[index + 1]?.line_type;
    if (!next) return answersMs;
    if (again.length > 0 && index === end - 1) return pausesMs.repeat;
    if (type === 'question' && next !== 'choice' && hasPrintedOptions) return pausesMs.reading;
    if (type !== next) return pausesMs.change;
    return type === 'choice' ? pausesMs.choice : pausesMs.line;
  };
  const lines = heard.map((line, index) => ({
    speaker: line.speaker,
    text: line.marked,
    pauseMs: pauseAfter(line, index),
  }));
  return {
    script: { lines, pace: paces[level] ?? OTHER_PACE, leadMs: LEAD_MS },
    firstHeard: written.map((line) => heard.indexOf(line)),
  };
}
