import { platform } from '../../../../platform/current';
import { teamApi } from '../../../api/teamApi';
import { workbookApi } from '../../../api/workbookApi';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { type ClassicRound, currentWord } from './round';

/** A round for a study team has no exercise: a card that was seen counts, for the learner's book and for the team. */
export const teamState = () => ({
  /** Word states that the server does not have yet. */
  results: [] as { entry_id: number; familiarity: number; mark_type: 'simple' }[],
  resultsSent: Promise.resolve(),
  teamAnsweredTotal: 0,
  teamReportedWords: 0,
  teamReport: null as Promise<void> | null,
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
  round.results.push({ entry_id: word.id, familiarity: Math.max(1, word.fam), mark_type: 'simple' });
  void flushResults(round);
}

/** Ends after every send before it. What could not be sent stays for the next one. */
export function flushResults(round: TeamRound): Promise<void> {
  round.resultsSent = round.resultsSent.then(async () => {
    const items = round.results.splice(0);
    if (items.length === 0) return;
    try {
      await workbookApi.batchSaveEntryState({ items, workbook_id: Number(round.workbookId) });
    } catch (failure) {
      console.error('[classic] 学习状态保存失败', failure);
      round.results.unshift(...items);
    }
  });
  return round.resultsSent;
}

/** One report at a time, or the team would be credited twice. */
export function reportTeamProgress(round: TeamRound): Promise<void> {
  const report = async (): Promise<void> => {
    const delta = round.teamAnsweredTotal - round.teamReportedWords;
    if (delta <= 0) return;
    try {
      await teamApi.progressAdd({ team_id: round.teamId, delta_words: delta });
      round.teamReportedWords += delta;
    } catch (failure) {
      console.error('[classic] 组队进度上报失败', failure);
    }
  };
  return (round.teamReport ??= report().finally(() => (round.teamReport = null)));
}

/** For a round that is left before its end, by whichever way. Never under another login. */
export function sendTeamRemainder(round: TeamRound): void {
  if (captureRequestIdentity(platform.storage).account !== round.storageAccountId) return;
  void flushResults(round);
  void reportTeamProgress(round);
}

export const hasUnsentWords = (round: TeamRound): boolean =>
  round.results.length > 0 || round.teamReportedWords < round.teamAnsweredTotal;
