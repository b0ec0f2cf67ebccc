import { platform } from '../../../../platform/current';
import { failureFields } from '../../../api/request/failure';
import { teamApi } from '../../../api/teamApi';
import { workbookApi } from '../../../api/workbookApi';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { forgetUnsentWords } from './progress';
import { type ClassicRound, currentWord, seenWord } from './round';

/** A round for a study team has no exercise: a card that was seen counts, for the learner's book and for the team. */
export const teamState = () => ({
  resultsSent: Promise.resolve(),
  teamAnsweredTotal: 0,
  teamReportedWords: 0,
});

export type TeamRound = ClassicRound & ReturnType<typeof teamState>;

/** Counts once for each word. */
export function markLearned(round: TeamRound): void {
  const word = currentWord(round);
  if (!word || word.learned) return;
  word.learned = true;
  if (!round.teamId) return;
  round.teamAnsweredTotal += 1;
  if (!word.id) return;
  round.results.push(seenWord(word.id, word.fam));
  void flushResults(round);
}

/** Ends after every send before it. What did not reach the server stays for the next one. */
export function flushResults(round: TeamRound): Promise<void> {
  round.resultsSent = round.resultsSent.then(async () => {
    const items = [...round.results];
    if (items.length === 0) return;
    try {
      await workbookApi.batchSaveEntryState({ items, workbook_id: Number(round.workbookId) });
    } catch (failure) {
      console.error('[classic] 学习状态保存失败', failure);
      // Words that it refuses, such as those of a deleted book, it would refuse for ever.
      if (failureFields(failure).code !== 0) return;
    }
    round.results.splice(0, items.length);
    // The learner may have left, and nobody saves the progress any more.
    forgetUnsentWords(
      round,
      items.map(({ entry_id: id }) => id),
    );
  });
  return round.resultsSent;
}

/** The team has counted the words as they were saved. A learner who is in it no longer is told so. */
export async function reportTeamProgress(round: TeamRound): Promise<void> {
  const delta = round.teamAnsweredTotal - round.teamReportedWords;
  if (delta <= 0) return;
  try {
    await teamApi.progressAdd({ team_id: round.teamId, delta_words: delta });
    round.teamReportedWords += delta;
  } catch (failure) {
    console.error('[classic] 组队进度上报失败', failure);
  }
}

/** For a round that is left before its end, by whichever way. Never under another login. */
export function sendTeamRemainder(round: TeamRound): void {
  if (captureRequestIdentity(platform.storage).account !== round.storageAccountId) return;
  void flushResults(round);
  void reportTeamProgress(round);
}
