/*
 * Polls the server for the session's content revision and compares it with the one on screen.
 * Nothing is asked until `acceptExamContentRevision` has stored a revision. `checkLiveExamContent`
 * then sorts the answer: a session that is over, answers given elsewhere, or new content, which
 * goes to `applyExamRevision`. That method leaves `liveExamRevision` as it was, so an attempt
 * broken off halfway begins anew at a later poll.
 */
import { defineComponent } from 'vue';
import type { SessionHead, SessionQuestions } from '../../../contract/exam/session';
import { platform } from '../../../platform/current';
import { practiceApi } from '../../api/practiceApi';
import { whileLocked } from '../../utils/async/whileLocked';
import { errorCodeOf } from '../../utils/exam/examErrors';
import { type ExamQuestion, normalizeSessionQuestions } from '../../utils/exam/questions/examQuestion';
import { pageForSessionQuestion } from '../../utils/exam/routing/answeringPages';
import { buildExamPageUrl } from '../../utils/exam/routing/examUrls';
import { reconcilePendingAnswers } from '../../utils/exam/session/answerQueue';
import { queuePositionSync, rememberQuestionRevisionMap } from '../../utils/exam/session/positionQueue';
import { type FieldsOf, recordOf, trimmedText } from '../../utils/records/fields';
import { assumed } from './assumed';
import { type ExamAnswers, sendPosition } from './examAnswersMixin';
import type { ExamHost } from './examHostMixin';
import type { ExamSubmit } from './examSubmitMixin';
import type { ExamTimer } from './examTimerMixin';

const POLL_INTERVAL_MS = 5000;
const SILENT = { silent: true };

const TOO_OLD = '本次旧练习无法自动同步，请返回试卷页重新开始';
const UNAVAILABLE = '试卷内容暂不可用，请返回试卷页查看';

/**
 * Error codes worth telling the learner about. An error with another code stays silent, and the
 * polling goes on.
 */
const refusalNotices: ReadonlyMap<string, string> = new Map([
  ['session_content_upgrade_required', TOO_OLD],
  ['session_content_scope_changed', TOO_OLD],
  ['paper_content_unavailable', UNAVAILABLE],
  ['section_empty', UNAVAILABLE],
]);

/**
 * Watches for answers of another phone, and for corrections of the paper, while the page is in sight. On a correction it sends all answers,
 * moves the session to where the question on screen now stands, and replaces the page by a new one. Whatever fails on the way is tried again at
 * the next look.
 */
export const liveExamContentMixin = defineComponent({
  mixins: [assumed<ExamHost>(), assumed<ExamAnswers>(), assumed<ExamSubmit>(), assumed<ExamTimer>()],
  data: () => ({
    /** Of the questions on screen. */
    liveExamRevision: '',
    /** A page sets this while its text field has the focus: a correction waits for that. */
    liveExamInputFocused: false,
    liveExamChecking: false,
    /** A correction is being taken in, under the cover. */
    liveExamUpdating: false,
    liveExamNotice: '',
    /** As the page has taken it in. */
    liveExamElsewhere: 0,
    liveExamPoll: undefined as ReturnType<typeof setInterval> | undefined,
  }),
  watch: {
    liveExamInputFocused(focused: boolean) {
      // Looks at once when the focus goes, instead of up to five seconds later.
      if (!focused) void this.checkLiveExamContent();
    },
  },
  onShow() {
    // Clears an interval that may still run, as overwriting its handle would leave it ticking with
    // nothing to stop it.
    this.stopLiveExamContentCheck();
    this.liveExamPoll = setInterval(this.checkLiveExamContent, POLL_INTERVAL_MS);
    void this.checkLiveExamContent();
  },
  onHide() {
    this.stopLiveExamContentCheck();
  },
  onUnload() {
    this.stopLiveExamContentCheck();
  },
  methods: {
    acceptExamContentRevision(data: unknown) {
      const revision = trimmedText(recordOf<SessionQuestions>(data).content_revision);
      // An answer without a revision changes nothing: the stored one stays, and if there was none,
      // checking stays off.
      if (!revision) return;
      this.liveExamRevision = revision;
      rememberQuestionRevisionMap(this.sessionId, normalizeSessionQuestions(data).list, revision);
    },
    stopLiveExamContentCheck() {
      clearInterval(this.liveExamPoll);
    },
    liveExamContentNotice(title: string) {
      // Polling meets the same obstacle again and again, so a title is shown once in a row. Titles
      // A, A, B, A give three toasts.
      if (title !== this.liveExamNotice) platform.ui.toast({ title, durationMs: 2500 });
      this.liveExamNotice = title;
    },

    async checkLiveExamContent(): Promise<void> {
      const revision = this.liveExamRevision;
      const inStep = this.beginExamStep();
      const isCurrent = () => inStep() && this.liveExamRevision === revision;
      // Tested before the request and again after it, since the learner may have begun a hand-in
      // or a move between sections meanwhile.
      const isIdle = () =>
        this.rendererReady && !this.sessionInitializing && !this.fullPaperSheetNavigating && !this.examSubmitOpening;
      if (!revision || !Number(this.paperId) || !isCurrent() || !isIdle()) return;

      await whileLocked(this, 'liveExamChecking', async () => {
        try {
          const head = recordOf<SessionHead>(
            (await practiceApi.sessionContentRevision({ session_id: this.sessionId }, SILENT)).data,
          );
          if (!isCurrent() || !isIdle()) return;
          // The time ran out while there was no network.
          if (this.examHandInDue) return this.offerHandInSoon();
          // Ends the polling only until the page is shown again, when `onShow` starts it anew.
          if (head.status !== 'ongoing') return this.stopLiveExamContentCheck();
          if (!head.content_revision || head.content_revision === revision) {
            const elsewhere = Number(head.answered_elsewhere) || 0;
            // The count is stored only after the standing was taken over. With 3 stored and 5
            // reported, a failed attempt leaves 3, so the next poll sees the difference again.
            if (elsewhere !== this.liveExamElsewhere && (await this.takeOverStanding()))
              this.liveExamElsewhere = elsewhere;
            return;
          }
          if (this.liveExamInputFocused) return this.liveExamContentNotice('题目已更新，完成当前输入后自动同步');

          // `isIdle` cannot be used from here on: the lock below sets `fullPaperSheetNavigating`,
          // which would make it false for the whole update.
          const apply = () => this.applyExamRevision(head, () => isCurrent() && !this.liveExamInputFocused);
          // The outer flag blocks swiping and further checks, the inner one the back button and
          // the explanation.
          await whileLocked(this, 'fullPaperSheetNavigating', () => whileLocked(this, 'liveExamUpdating', apply));
        } catch (error) {
          const notice = refusalNotices.get(errorCodeOf(error));
          if (notice && isCurrent()) this.liveExamContentNotice(notice);
        }
      });
    },
    async applyExamRevision(head: FieldsOf<SessionHead>, isWanted: () => boolean): Promise<void> {
      const paper = recordOf<SessionQuestions>(
        (await practiceApi.sessionQuestions({ session_id: this.sessionId }, SILENT)).data,
      );
      const { list } = paper;
      // A list shorter or longer than its own total is not acted upon. With `total_q` 60 and 58
      // entries the page stays as it is until a later poll.
      if (!isWanted() || !Array.isArray(list) || Number(paper.total_q) !== list.length) return;

      // Pending answers are matched to the new list before they are sent, and both must succeed
      // before the page is replaced.
      const { ok, removed } = await reconcilePendingAnswers(this.sessionId, list);
      if (!ok) return this.liveExamContentNotice('题目已更新，本地答案暂未同步，请稍后重试');
      if (!(await this.syncPendingAnswers(false)).ok)
        return this.liveExamContentNotice('题目已更新，答案同步后将自动刷新');
      // Sending takes time, and the learner may have gone into the text field or left meanwhile.
      if (!isWanted()) return;

      const questions = normalizeSessionQuestions(paper).list;
      // Looks for the same item first, whatever its number is now: item 42 moved from 7 to 8 gives
      // 8. If it is gone, the server's current number decides, then the first question.
      const target =
        questions.find(({ question_item_id }) => question_item_id === this.question?.question_item_id) ??
        questions.find(({ question_no }) => question_no === Number(head.current_question_no)) ??
        questions[0];
      // Reached with an empty list, which passes the length test above when the total is 0 as
      // well.
      if (!target) return this.liveExamContentNotice('当前试卷暂无题目，请返回试卷页');
      // Found before the position is sent, so that the session is not moved to a question that has
      // no page to open it.
      const url = this.addressAfterRevision(target);
      if (!url) return this.liveExamContentNotice('题型已更新，请返回试卷重新进入');

      const position = await queuePositionSync(this.sessionId, target.question_no, sendPosition, {
        question_item_id: target.question_item_id,
        content_revision: trimmedText(paper.content_revision || head.content_revision),
      });
      // Without a stored position the page stays, and as its revision is still the old one, the
      // next poll tries again.
      if (!position.ok || !isWanted()) return;
      this.liveExamContentNotice(removed ? '题目已移除，原答案已保留但不计分' : '题目已更新，正在同步最新内容');
      await platform.nav.redirect(url).catch(() => this.liveExamContentNotice('刷新失败，请检查网络后重试'));
    },
    addressAfterRevision(target: ExamQuestion): string {
      // The gaokao's own listening page serves whole papers only.
      const path = pageForSessionQuestion(target, this.isFullPaperMode ? this.source : 'jlpt');
      // An empty path is handed back as it is and tells the caller that there is no page. Section
      // and question come after the spread so that they replace those of the present address.
      return (
        path &&
        buildExamPageUrl(path, { ...this.examQuery, sectionCode: target.section_code, question: target.question_no })
      );
    },
  },
});

export type LiveExamContent = typeof liveExamContentMixin;
