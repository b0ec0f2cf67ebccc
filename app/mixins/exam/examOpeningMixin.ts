import { defineComponent } from 'vue';
import { normalizeSectionKind } from '../../../contract/exam/sections';
import type { ExamSessionRecord, SessionQuestions } from '../../../contract/exam/session';
import { platform } from '../../../platform/current';
import { practiceApi } from '../../api/practiceApi';
import { errorCodeOf, isTerminalSessionError } from '../../utils/exam/examErrors';
import { buildQuestionMaps } from '../../utils/exam/questions/questionMaps';
import { returnToExamList } from '../../utils/exam/routing/examReturns';
import { buildFullSessionQuestionUrl } from '../../utils/exam/routing/examUrls';
import { sendBeforeDrill } from '../../utils/exam/session/leftAnswers';
import { drainPendingPosition, pendingTargetQuestionNo } from '../../utils/exam/session/positionQueue';
import { type FieldsOf, isRecord, recordOf, textIn } from '../../utils/records/fields';
import { positiveId } from '../../utils/records/positiveId';
import { assumed } from './assumed';
import { type ExamAnswers, newerChanges, sendPosition } from './examAnswersMixin';
import type { ExamHost } from './examHostMixin';
import type { ExamTimer } from './examTimerMixin';
import type { LiveExamContent } from './liveExamContentMixin';

const MISMATCHES = [
  'session_paper_mismatch',
  'session_mode_mismatch',
  'session_section_mismatch',
  'session_scope_schema_missing',
];

/** The session that an address names is over, or belongs to another paper or page. */
export const isRefusedSession = (error: unknown): boolean =>
  isTerminalSessionError(error) || MISMATCHES.includes(errorCodeOf(error));

/** What a page says when it cannot be opened. */
interface OpeningTexts {
  /** On the ready gate, by the step that failed. */
  noSession: string | ((error: unknown) => string);
  noQuestions: string | ((error: unknown) => string);
  emptySection: string;
  /** In the dialog about a session that cannot be continued. */
  ended?: string;
}

/** From the address to the first question on screen. */
export const examOpeningMixin = defineComponent({
  mixins: [assumed<ExamHost>(), assumed<ExamAnswers>(), assumed<ExamTimer>(), assumed<LiveExamContent>()],
  methods: {
    /**
     * The whole start of a page, and its retry: continues, finds or starts the session, loads the questions with the unsent answers over
     * them, and seeds the clock. `onLoaded` gets the `data` of the question list; unless it answers `false` (it has left the page, or set
     * `rendererError`), the page is shown.
     */
    async initExamSession(
      texts: OpeningTexts,
      onLoaded?: (data: FieldsOf<SessionQuestions>) => unknown,
    ): Promise<void> {
      if (this.sessionInitializing) return;
      this.sessionInitializing = true;
      this.rendererReady = false;
      this.rendererError = '';
      const wasNamed = Boolean(this.sessionId);
      const observedAtMs = Date.now();
      let failureText = texts.noSession;
      try {
        const record = await this.openExamSession();
        if (this.redirectFullSessionToCurrentSection()) return;
        this.resumeQueuedPosition();
        failureText = texts.noQuestions;
        const data = await this.loadExamQuestions();
        if ((await onLoaded?.(data)) === false) return;
        this.questionShownAt = Date.now();
        // A page that was left meanwhile would save its position over that of the page which followed it.
        if (this.examPageVisible) void this.persistPosition();
        this.seedExamSessionTimer(record, observedAtMs);
        this.rendererReady = true;
      } catch (error) {
        const code = errorCodeOf(error);
        if (wasNamed && isRefusedSession(error)) return this.refuseExamSession(texts.ended);
        console.error(`[exam/${this.examPage.returnPage ?? this.examPage.section}] initSession 失败`, error);
        const text = code === 'section_empty' ? texts.emptySection : failureText;
        this.rendererError = typeof text === 'string' ? text : text(error);
      } finally {
        this.sessionInitializing = false;
      }
    },

    /** Gives the session's record, and takes over what it says. */
    async openExamSession(): Promise<FieldsOf<ExamSessionRecord>> {
      const { sessionId: namedId, paperId: paper_id, examMode: mode } = this;
      const section_code = this.sectionCode || this.examPage.section;
      const mayBeUnderWay = namedId || (paper_id && !this.isSpecialMode);
      const asked = {
        paper_id,
        mode,
        section_code: this.isFullPaperMode ? undefined : section_code,
        session_id: namedId || undefined,
      };
      const look = async () =>
        recordOf<ExamSessionRecord>((await practiceApi.sessionOngoing(asked, { silent: Boolean(namedId) })).data);
      const mayFail = this.isFullPaperMode && !namedId && this.examPage.startsUnasked;
      const unknown: FieldsOf<ExamSessionRecord> = {};
      const found = mayBeUnderWay
        ? await look().catch((error) => (mayFail ? unknown : Promise.reject(error as Error)))
        : unknown;
      if (found.session_id) {
        // "开始考试" always names the first section; a paper that is under way goes on where it was left.
        if (!namedId && this.isFullPaperMode) this.sectionCode = textIn(found, 'section_code') || this.sectionCode;
        this.currentNo = positiveId(found.current_question_no) || this.currentNo;
        return this.adoptExamSession(found);
      }
      if (namedId) throw new Error('session_not_found');

      const { examTypeId: exam_type_id, source, level } = this;
      const subject_id = this.examPage.subjectId;
      if (this.isSpecialMode) await sendBeforeDrill();
      const started = await practiceApi.sessionStart({
        paper_id,
        mode,
        subject_id,
        exam_type_id,
        source,
        level,
        section_code: this.isFullPaperMode && this.examPage.opensAnySection ? this.sectionCode : section_code,
        ...this.examPage.startFields,
      });
      const record = recordOf<ExamSessionRecord>(started.data);
      this.currentNo ||= positiveId(record.current_question_no);
      return this.adoptExamSession(record);
    },
    adoptExamSession(record: FieldsOf<ExamSessionRecord>): FieldsOf<ExamSessionRecord> {
      if (!record.session_id) throw new Error('session_start_failed');
      this.sessionId = textIn(record, 'session_id');
      // A drill that was drawn has the paper 0, also where the address named the paper to draw from.
      if (typeof record.paper_id === 'number' || record.paper_id) this.paperId = String(record.paper_id);
      this.paperTitle = textIn(record, 'paper_title', 'exam_title');
      this.sectionCode ||= textIn(record, 'section_code') || this.examPage.section;
      this.examTypeId ||= textIn(record, 'exam_type_id');
      this.source ||= textIn(record, 'source');
      this.level ||= textIn(record, 'level');
      if (record.paper_year) this.year ||= textIn(record, 'paper_year');
      return record;
    },
    /** Whether the page leaves, because the paper stands in another page's section. */
    redirectFullSessionToCurrentSection(): boolean {
      const { sectionCode, examPage } = this;
      const kind = normalizeSectionKind(sectionCode, '', examPage.section === 'cloze' ? this.source : '');
      if (!this.isFullPaperMode || kind === examPage.section) return false;
      const url = buildFullSessionQuestionUrl(this.examQuery, this.currentNo, { section_code: sectionCode });
      this.moveWhenShown(() => {
        // A section that no page serves is taken to be heard, and a listening page would replace itself for ever.
        const leadsHere = url.startsWith(`/${platform.nav.pages().at(-1)?.route}?`);
        if (leadsHere) this.rejectInvalidEntry('当前考试进度所属板块暂不支持，请从考试记录页继续。');
        else platform.nav.redirect(url).catch(this.onSectionRedirectFailed);
      });
      return true;
    },
    /** Override for another way to tell it. */
    onSectionRedirectFailed() {
      platform.ui.toast({ title: '无法打开当前考试板块，请返回试卷重试' });
    },
    /** A position that could not be sent is newer than the server's. */
    resumeQueuedPosition() {
      this.currentNo = pendingTargetQuestionNo(this.sessionId) || this.currentNo;
      void drainPendingPosition(this.sessionId, sendPosition);
    },
    /** Gives the `data` of the answer. Afterwards `currentNo` is one of the page's questions. */
    async loadExamQuestions(): Promise<FieldsOf<SessionQuestions>> {
      await this.sendQueuedAnswers(false);
      const layNewerOver = newerChanges(this.sessionId);
      const { data } = await practiceApi.sessionQuestions({
        session_id: this.sessionId,
        section_code: this.sectionCode,
      });
      if (!isRecord<SessionQuestions>(data)) throw new Error('question_payload_invalid');
      this.acceptExamContentRevision(data);
      const { itemMap, questionNumbers } = buildQuestionMaps(data, {
        sourceFigureExecution: this.examPage.showsSourceFigures,
      });
      if (questionNumbers.length === 0) throw new Error('section_empty');

      layNewerOver(itemMap);
      this.questionsByNo = itemMap;
      this.questionNumbers = questionNumbers;
      if (!questionNumbers.includes(this.currentNo)) this.currentNo = questionNumbers[0]!;
      return data;
    },
    rejectInvalidEntry(content: string) {
      const onConfirm = () => void platform.nav.back().catch(() => platform.nav.relaunch('/pages/quiz/index'));
      void this.confirmDlgOpen({ title: '无法开始练习', content, showCancel: false, onConfirm });
    },
    refuseExamSession(content = '该练习已结束、已失效或与当前试卷不匹配。请返回记录页查看结果。') {
      const onConfirm = () => void platform.nav.back().catch(() => returnToExamList());
      void this.confirmDlgOpen({ title: '无法继续该记录', content, showCancel: false, onConfirm });
    },
  },
});
