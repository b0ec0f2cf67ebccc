import { defineComponent } from 'vue';
import type { SectionCode } from '../../../contract/exam/sections';
import { platform } from '../../../platform/current';
import type { PageQuery } from '../../../platform/platform';
import { whileTelling } from '../../utils/async/whileTelling';
import { type ExamFamilyTheme, getExamFamilyTheme } from '../../utils/exam/examFamilies';
import type { ExplanationReturnPage } from '../../utils/exam/explanation/explanationUrls';
import type { MappedQuestion } from '../../utils/exam/questions/questionMaps';
import { examHeaderTitle, type ExamMode, examModes, normalizeExamSource } from '../../utils/exam/routing/examSections';
import type { ExamUrlQuery } from '../../utils/exam/routing/examUrls';
import { oneOf } from '../../utils/exam/routing/queryParams';
import { readToken } from '../../utils/login/storedLogin';
import { positiveId } from '../../utils/records/positiveId';
import { decodeText } from '../../utils/text/decodeText';
import { leftToPage } from '../leftToPage';

/** What an answering page says about itself, in its computed `examPage`. */
export interface ExamPageOptions {
  section: SectionCode;
  /** `subject_id` of a session that the page starts. */
  subjectId: string;
  /** A whole paper that is opened without a section begins with its first one, which may be that of another page. */
  opensAnySection?: boolean;
  /** A whole paper is started also when nobody could say whether it is under way: the server then goes on with it. */
  startsUnasked?: boolean;
  /** What else the request that starts a session says. */
  startFields?: Record<string, string>;
  /** The title of a drill's result. */
  drillTitle: string;
  /** The family of the result pages of a whole paper or a drill, where it is not `examFamily`. */
  resultFamily?: string;
  /** The page's own name, to which an explanation returns; none for essays. */
  returnPage?: ExplanationReturnPage;
  /** The exam title under which a favourite is kept; the paper's without it. */
  favoriteTitle?: string;
  /** In a whole paper, one guide covers all sections of the page. */
  combinedGuide?: boolean;
  /** The page draws the figures of the printed paper. */
  showsSourceFigures?: boolean;
  /** The clock goes to the nearest second; without it, a second counts until it is over. */
  roundsClock?: boolean;
}

/** The state of an answering page, and the members by which a page makes the engine its own. */
export const examHostMixin = defineComponent({
  data: () => ({
    /** From the address, then from the session; empty where neither knows. */
    examMode: 'full' as ExamMode,
    source: '',
    sessionId: '',
    paperId: '',
    examTypeId: '',
    level: '',
    year: '',
    sectionCode: '',
    entryUrl: '',
    paperTitle: '',

    /** The page's questions. Each holds its own answer, mark and favourite: nothing of that is kept twice. */
    questionsByNo: {} as Record<number, MappedQuestion>,
    questionNumbers: [] as number[],
    currentNo: 0,

    /** The questions are loaded and can be shown. Until then the ready gate covers the page, with `rendererError` if there is one. */
    rendererReady: false,
    rendererError: '',
    sessionInitializing: false,
    showCardModal: false,
    /** The page is about to be replaced by that of another question. */
    fullPaperSheetNavigating: false,

    examPageVisible: true,
    examPageVisit: 0,
    /** Leads to another page, but found this one covered or hidden. */
    moveAtNextShow: null as (() => unknown) | null,
  }),
  computed: {
    /** Every page overrides this. */
    examPage: (): ExamPageOptions => leftToPage('examPage'),
    /** Override: `false` while the question on screen lacks figures or labels. It holds back guide and explanation. */
    examGateReady: (): boolean => true,
    /** Override: why that question cannot be shown. */
    examGateError: (): string => '',
    /** Override: while a recording plays, the guide waits. */
    examAudioPlaying: (): boolean => false,
    /** Override: while the page saves, or counts for a hand-in, it takes no swipe. */
    examBusy: (): boolean => false,

    isSubjectMode(): boolean {
      return this.examMode === 'subject';
    },
    isSpecialMode(): boolean {
      return this.examMode === 'special';
    },
    isFullPaperMode(): boolean {
      return this.examMode === 'full';
    },
    questions(): MappedQuestion[] {
      return this.questionNumbers.map((number) => this.questionsByNo[number]!);
    },
    /** The question on screen. */
    question(): MappedQuestion | null {
      return this.questionsByNo[this.currentNo] ?? null;
    },
    /** Its place among the page's questions, from 1. */
    currentIndex(): number {
      return this.questionNumbers.indexOf(this.currentNo) + 1;
    },
    totalQuestions(): number {
      return this.questionNumbers.length;
    },
    isLastQuestion(): boolean {
      return this.currentNo === this.questionNumbers.at(-1);
    },
    /** By question number, as `SharedQuestionNavigator` takes them. */
    answersByNo(): Record<number, string> {
      return Object.fromEntries(this.questions.map(({ question_no, user_answer }) => [question_no, user_answer]));
    },
    examShown(): boolean {
      return this.rendererReady && this.examGateReady && !this.rendererError && !this.examGateError;
    },
    /** Override: the family whose colours the page wears and whose result pages it leads to. */
    examFamily(): string {
      return normalizeExamSource(this.source);
    },
    examTheme(): ExamFamilyTheme {
      return getExamFamilyTheme(this.examFamily);
    },
    /** Override: what guide and score page call the section. */
    sectionName(): string {
      return this.question?.section_name ?? '';
    },
    pageHeaderTitle(): string {
      const { examMode: mode, sectionName, examFamily: source } = this;
      return examHeaderTitle({ mode, sectionCode: this.sectionCode || this.examPage.section, sectionName, source });
    },
    /** For the builders of exam addresses. */
    examQuery(): ExamUrlQuery {
      const { examMode: mode, source, paperId, examTypeId, level, year, sectionCode, sessionId, entryUrl } = this;
      return { mode, source, paperId, examTypeId, level, year, sectionCode, sessionId, entryUrl };
    },
  },
  /** A page's own `onLoad` runs after this one, and may put its defaults where the address said nothing. */
  onLoad(query: PageQuery) {
    const read = (name: string) => decodeText(query[name]).trim();
    this.examMode = oneOf(examModes, query['mode']) || 'full';
    this.source = read('source');
    this.sessionId = read('session_id');
    this.paperId = read('paper_id');
    this.examTypeId = read('exam_type_id');
    this.level = read('level');
    this.year = read('year');
    this.sectionCode = read('section_code');
    this.entryUrl = read('entryUrl');
    this.currentNo = positiveId(read('question') || read('question_no'));
  },
  onShow() {
    this.examPageVisible = true;
    if (this.moveAtNextShow) this.moveWhenShown(this.moveAtNextShow);
  },
  onHide() {
    this.endExamVisit();
  },
  onUnload() {
    this.endExamVisit();
  },
  methods: {
    /** Before a wait whose end acts on the screen: the check holds until the page is hidden, or session or login change. */
    beginExamStep(): () => boolean {
      const { examPageVisit } = this;
      const isSameSession = this.holdExamSession();
      return () => this.examPageVisible && this.examPageVisit === examPageVisit && isSameSession();
    },
    /**
     * As `beginExamStep`, for what leads to another page of the session: `again` is called at the next show of a page that was hidden meanwhile.
     * Check before looking at an answer, since a hidden phone may have no network.
     */
    beginExamMove(again: () => unknown): () => boolean {
      const isCurrent = this.beginExamStep();
      const isSameSession = this.holdExamSession();
      return () => {
        const mayMove = isCurrent();
        if (!mayMove && isSameSession()) this.moveWhenShown(again);
        return mayMove;
      };
    },
    holdExamSession(): () => boolean {
      const { sessionId } = this;
      const token = readToken(platform.storage);
      return () => this.sessionId === sessionId && readToken(platform.storage) === token;
    },
    /** Soon, if the page is in sight. A learner who is on another page must not lose that. */
    moveWhenShown(move: () => unknown) {
      this.moveAtNextShow = move;
      this.laterOnTop(() => {
        if (!this.examPageVisible || this.moveAtNextShow !== move) return;
        this.moveAtNextShow = null;
        move();
      }, 0);
    },
    /** For a step that saves, and then leads on. */
    whileSaving<Result>(step: () => Promise<Result>): Promise<Result> {
      return whileTelling(this, '正在保存…', step);
    },
    endExamVisit() {
      this.examPageVisible = false;
      this.examPageVisit += 1;
    },
  },
});

export type ExamHost = typeof examHostMixin;
