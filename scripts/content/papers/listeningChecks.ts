/*
 * Checks the listening section of a compiled paper in three steps and adds to the findings it
 * already has: each set has a recording, each recording can be played line by line, and together
 * they fill a drill. The middle step sends the questions through the server's wire format and the
 * app's own readers, so it fails where they would. A paper without such a section passes.
 */
import { unitAudioSegments } from '../../../app/utils/exam/listening/segments';
import { normalizeSessionQuestions } from '../../../app/utils/exam/questions/examQuestion';
import { normalizeListeningUnit } from '../../../app/utils/exam/questions/listeningUnit';
import { examTypeOf } from '../../../contract/exam/examTypes';
import { questionsOf } from '../../../server/exam/bank/question';
import { fillListeningDrill } from '../../../server/exam/sessions/fillListeningDrill';
import { audioFields } from '../../../server/exam/wire/audio';
import { questionRow } from '../../../server/exam/wire/questionRow';
import type { Compilation } from './compile';
import { faultsInto } from './notation';

/** Half a minute more than a drill needs, so that two drills of one paper can differ. */
const SHORTEST_JLPT_SECTION_MS = 510_000;

const SETTING = { mode: 'subject', running: true, drawnSectionId: 0 } as const;

/** The sound of a paper: that it is there, that the app's players take it, and that it fills a drill. */
export function checkListening({ file, paper, lines, findings }: Compilation): void {
  const fault = faultsInto(findings, file);
  const section = paper.sections.find(({ code }) => code === 'listening');
  if (!section) return;
  const silent = section.sets.filter(({ recording }) => !recording);
  for (const { id } of silent)
    fault(lines.get(id)!, 'this script has no recording, or an older one: run "npm run recordings"');
  // What follows reads the duration of each recording, so a single silent set ends the check here.
  if (silent.length > 0) return;

  const session = questionsOf(paper).map((question) => ({ no: question.no, question }));
  for (const { no, question } of session.filter((entry) => entry.question.set.recording)) {
    const row = questionRow(question, { no, answer: '', marked: false, favoriteId: 0, optionListId: 0 }, SETTING);
    const read = normalizeSessionQuestions({ list: [{ ...row, ...audioFields(question, session, SETTING, '') }] })
      .list[0]!;
    // The segments must match the script one to one; a different count is as bad as a unit that
    // cannot be read.
    if (!normalizeListeningUnit(read) || unitAudioSegments(read).length !== question.set.script.length) {
      fault(lines.get(question.item.id)!, 'the app would not play its recording sentence by sentence');
    }
  }

  const lengthOf = (set: (typeof section.sets)[number]): number => set.recording!.duration_ms;
  const totalMs = section.sets.reduce((sum, set) => sum + lengthOf(set), 0);
  // Sets with figures count towards the total length but are not offered to the drill.
  const drawable = section.sets.filter(({ items }) => items.every(({ figures }) => figures.length === 0));
  // The fixed minimum holds for the jlpt family alone. A total of 509,600 ms is too short, though
  // the message rounds it to 510 s.
  const isShort = examTypeOf(paper.exam_type_id).family === 'jlpt' && totalMs < SHORTEST_JLPT_SECTION_MS;
  if (isShort || !fillListeningDrill(drawable, lengthOf)) {
    fault(lines.get(section.id)!, `its recordings last ${Math.round(totalMs / 1000)} s and cannot fill a drill`);
  }
}
