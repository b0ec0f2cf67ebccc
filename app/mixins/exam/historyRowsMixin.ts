/*
 * Turns a tap on a history row into a page address. A score address is built from the row alone,
 * while a subject practice is first looked up on the server, whose answer decides where it
 * resumes. `subjectOpening` lets one such lookup run at a time, and `subjectOpenings` makes its
 * answer count for nothing once the page is hidden or unloaded.
 */
import { defineComponent } from 'vue';
import type { ExamSessionRecord } from '../../../contract/exam/session';
import { platform } from '../../../platform/current';
import { practiceApi } from '../../api/practiceApi';
import { Latest } from '../../utils/async/latest';
import type { HistoryRow } from '../../utils/exam/results/historyRow';
import { consumeBackTapGuard } from '../../utils/exam/routing/examReturns';
import { buildSectionStartUrl } from '../../utils/exam/routing/examUrls';
import { leavePage } from '../../utils/navigation/leavePage';
import { pageAddress } from '../../utils/navigation/pageAddress';
import { pageOpenFailed } from '../../utils/navigation/pageOpenFailed';
import { recordOf, textIn } from '../../utils/records/fields';

function scoreUrl({ kind, sessionId, paperId, source, sectionCode, sectionName }: HistoryRow): string {
  const subject = {
    mode: 'subject',
    paper_id: paperId,
    source: source || 'jlpt',
    section_code: sectionCode,
    section_name: sectionName,
  };
  // Spreading `false` adds no keys, so a row of another kind gives an address with `session_id`
  // alone.
  return pageAddress('/pages/exam/score', { session_id: sessionId, ...(kind === 'subject' && subject) });
}

/** Empty unless the server hands back this very session, still running. */
async function subjectResumeUrl(row: HistoryRow): Promise<string> {
  const asked = { session_id: row.sessionId, paper_id: row.paperId, mode: 'subject', section_code: row.sectionCode };
  const session = recordOf<ExamSessionRecord>((await practiceApi.sessionOngoing(asked, { silent: true })).data);
  // The row's id is made text first because the comparison is strict: a numeric 7 would never
  // equal "7".
  if (textIn(session, 'session_id') !== String(row.sessionId) || session.mode !== 'subject') return '';
  // What the server says comes first, and the row fills in where a field is empty. Only the
  // section name and the session id are taken from the row outright.
  return buildSectionStartUrl(
    { section_code: textIn(session, 'section_code') || row.sectionCode, section_name: row.sectionName },
    {
      mode: 'subject',
      source: textIn(session, 'source') || row.source,
      paperId: textIn(session, 'paper_id') || row.paperId,
      examTypeId: textIn(session, 'exam_type_id') || row.examTypeId,
      level: textIn(session, 'level') || row.level,
      year: textIn(session, 'paper_year') || row.paperYear,
      sessionId: row.sessionId,
      question: textIn(session, 'current_question_no'),
    },
  );
}

/** For pages that list sessions: an unfinished subject practice goes on, every other session opens its score. */
export const historyRowsMixin = defineComponent({
  data: () => ({ subjectOpening: false, subjectOpenings: new Latest() }),
  onHide() {
    this.dropSubjectOpening();
  },
  onUnload() {
    this.dropSubjectOpening();
  },
  methods: {
    dropSubjectOpening() {
      this.subjectOpenings.drop();
      // Must be reset here, since an outdated lookup returns from `giveUp` before it reaches its
      // own reset.
      this.subjectOpening = false;
    },
    openHistoryRow(row: HistoryRow) {
      this.$haptic.light();
      if (!row.sessionId) platform.ui.toast({ title: '查看记录' });
      else if (row.kind === 'subject' && row.status !== 'finished') void this.resumeSubject(row);
      else platform.nav.push(scoreUrl(row)).catch(pageOpenFailed);
    },
    async resumeSubject(row: HistoryRow): Promise<void> {
      if (this.subjectOpening) return;
      this.subjectOpening = true;
      const isCurrent = this.subjectOpenings.begin();
      const giveUp = (title: string) => {
        if (!isCurrent()) return;
        this.subjectOpening = false;
        platform.ui.toast({ title });
      };
      // A failed request becomes an empty address and so ends in the same toast as a session that
      // cannot go on.
      const url = await subjectResumeUrl(row).catch(() => '');
      // After a successful push the flag stays set until `onHide`, so further taps on subject rows
      // do nothing while the page changes.
      if (!url) giveUp('暂时无法继续本科目练习，请刷新记录后重试');
      else if (isCurrent()) await platform.nav.push(url).catch(() => giveUp('暂时无法继续本科目练习，请重试'));
    },
    /** The way back lies where the score page has its close button: a second tap on that must not leave this page too. */
    goBack() {
      if (!consumeBackTapGuard(platform.nav.pages().at(-1)!.route)) leavePage('/pages/quiz/index');
    },
  },
});
