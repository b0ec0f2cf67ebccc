import type { StudySetting } from '../../../../contract/study';
import { withoutCards } from '../../../testing/judging';
import { newStudy } from '../../../testing/study';

export const SUBMIT = '/workbook/speedSessionSubmit';

/** Ten words a day unless told otherwise, which make groups of six and four. The app is not open yet. */
export async function newSpeedStudy(setting: { words?: number } & Partial<StudySetting> = {}) {
  const study = await newStudy({ guide_speed: 1, ...setting });
  const { app, server, learner, bookId, entryIds } = study;
  withoutCards(app);
  const speed = `/pages/learn/speed?workbook_id=${bookId}`;
  return {
    ...study,
    speed,
    /** What the server holds of the book's first words: "k" known, "u" unknown, "-" not learned. */
    saved: (count = 10): string =>
      entryIds
        .slice(0, count)
        .map((id) => ({ simple: 'k', newword: 'u' })[server.house.wordStates.of(learner.id, id).mark_type] ?? '-')
        .join(''),
    learnedCount: (): number => server.house.studyEvents.sum(learner.id, 'learned'),
    keysOf: (family: string): string[] => app.storage.keys().filter((key) => key.startsWith(family)),
    /** From the page below, to which an exit has led. */
    async enter(address = speed): Promise<void> {
      await app.open(address);
      await app.pass({ ms: 400 });
    },
  };
}
