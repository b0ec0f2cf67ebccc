import { platform } from '../../../../platform/current';
import type { AudioContext, PageQuery } from '../../../../platform/platform';
import { Latest } from '../../../utils/async/latest';
import { captureRequestIdentity, type RequestIdentity } from '../../../utils/login/identity';
import { getLoginEpoch } from '../../../utils/login/loginEpoch';
import type { FieldsOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import {
  bundleIdentityKey,
  type ClassicBundleIdentity,
  getClassicBundleIdentity,
  isClassicBundleIdentityCurrent,
  type ValidatedBundle,
} from '../../../utils/learning/caches/classicBundle';
import type { ExpiringCache } from '../../../utils/learning/caches/expiringCache';
import { type ClassicGroupRequest, classicGroupRequest } from '../../../utils/learning/groups/groupRequest';
import { readRestartGeneration } from '../../../utils/learning/learningIdentity';
import { learningKeys, readRecord, removeRecord, writeRecord } from '../../../utils/learning/storageKeys';
import { type ExerciseContext, initContext } from './context';
import type { ClassicAnswerOutbox } from './outbox';
import { blankQuestion, type ClassicExerciseQuestion } from '../../../utils/learning/questions/question';
import { studyDay } from '../../../utils/time/studyDay';
import { timeInFront } from '../../../utils/time/timeInFront';
import type { Queue, ScopeFields } from './validateQueue';
import type { ClassicSkippedItem, ClassicUnavailableItem, WordResults } from './wordRecords';
import { emptyWrongWordCard, type WrongWordCard } from './wrongWordCard';

/** How far the learner has got, for when the page is opened again. */
interface ResumeRecord {
  client_token: string;
  restart_generation: number;
  business_date: string;
  session_id: number;
  current_index: number;
  /** The time that its page was open, in milliseconds. */
  study_ms: number;
  error_entry_ids: string[];
  updated_at: number;
}

export type ResumeFields = FieldsOf<ResumeRecord>;

/** What the exercise asks of its page. */
interface ExerciseHost {
  later(step: () => unknown, delayMs: number): () => void;
  liveLearningScope: string;
  liveLearningRevision: string;
  liveLearningApplying: boolean;
}

type ClassicLocalVerdict = Pick<ClassicExerciseQuestion, 'selectedKey' | 'isCorrect' | 'correctAnswerKey'>;

/** Taken before a step that waits, and compared after it. */
interface ClassicAnswerIdentity {
  identity: ClassicBundleIdentity;
  seq: number;
  clientToken: string;
}

/** An answer on its direct way, or the last check of the round: only one of them runs at a time. */
export interface Submission {
  identity: ClassicAnswerIdentity;
  sessionId: number;
}

export interface WrongCardCache {
  key: string;
  cards: ExpiringCache<WrongWordCard>;
  loads: Map<number, Promise<WrongWordCard>>;
}

export type AudioState = 'idle' | 'loading' | 'playing' | 'played' | 'error';

/**
 * One visit of the exercise page: what it holds, and whether that still belongs to this learner, day and book. The modules beside it are
 * its steps. The page watches the fields but not what lies in them, so lists and records are replaced, never changed.
 */
export class Exercise {
  readonly host: ExerciseHost;
  readonly storageAccountId = captureRequestIdentity(platform.storage).account;
  readonly loginEpoch = getLoginEpoch(platform.storage);
  /** Opened by the cards, to which it hands these two back. */
  readonly returnToClassic: boolean;
  readonly interleaveEnd: number;
  readonly interleaveScope: string;
  context: ExerciseContext;
  resumeKey = '';
  /** The login under which the preparation token was accepted. */
  preparationIdentity: RequestIdentity | null;
  pageVisible = true;

  /** Raising it makes everything stale that is under way. */
  loadSeq = 0;
  /** The load whose request for a session is on its way. */
  creatingSeq = 0;
  loading = true;
  recovering = false;
  recovered = false;
  loadError = '';
  /** The book was begun anew or the task has ended: no reload can help. */
  generationConflict = false;
  /** Unsent answers were dropped; leaving then does not touch the session. */
  identityInvalid = false;

  sessionId = 0;
  /** Answers that bring no scope of their own are checked against this one. */
  sessionScope: ScopeFields = {};
  /** Of earlier visits; unknown until their record is read. */
  studyMsBefore: number | null = null;
  private readonly openedAt = timeInFront();
  questions: ClassicExerciseQuestion[] = [];
  skippedItems: ClassicSkippedItem[] = [];
  unavailableItems: ClassicUnavailableItem[] = [];
  wordResults: WordResults = {};
  currentIndex = 0;
  answerStartedAt = 0;
  readonly errorEntryIds = new Set<string>();
  /** Reports that a word's card was seen, on their way or confirmed, by session and entry. */
  readonly cardReports = new Map<string, Promise<void>>();

  submission: Submission | null = null;
  submitError = '';
  remediation: Promise<boolean> | null = null;
  autoAdvance: { target: string; callOff(): void } | null = null;

  /** Whom, which day and which group the questions on screen were made for. */
  fence: ClassicBundleIdentity | null = null;
  bundle: ValidatedBundle | null = null;
  previewDigest = '';
  /** The bundle's questions are on screen, and the session is not there yet. */
  bundleActivating = false;
  /** The session that the bundle was found to be of; 0 while there is none. */
  activatedSessionId = 0;
  outbox: ClassicAnswerOutbox | null = null;
  bundlePending = 0;
  /** By question key, until the server has confirmed them. */
  localFeedback: Readonly<Record<string, ClassicLocalVerdict>> = {};

  audioState: AudioState = 'idle';
  audioError = '';
  audioCtx: AudioContext | null = null;
  /** Calls off the delayed start of the sound, or its time limit. */
  callOffAudioTimer: (() => void) | null = null;

  wrongCard = emptyWrongWordCard();
  readonly wrongCardRequests = new Latest({ anyLogin: true });
  wrongCardCache: WrongCardCache | null = null;

  sessionFinished = false;
  /** The way out after the last question, kept until it has worked. */
  completion: { isCurrent(): boolean; navigate(): void } | null = null;
  finishNeedsRetry = false;
  exiting = false;
  exitAfterSessionReady = false;
  /** The server did not confirm an exit. */
  exitRefused = false;

  constructor(host: ExerciseHost, query: PageQuery) {
    this.host = host;
    this.returnToClassic = query['return_to'] === 'classic';
    this.interleaveEnd = Number(query['interleave_end']);
    this.interleaveScope = query['interleave_scope'] ?? '';
    this.context = initContext(platform.storage, this.storageAccountId, query);
    this.preparationIdentity = this.context.preparation_token ? captureRequestIdentity(platform.storage) : null;
    this.adoptContext(this.context);
  }

  get studyMs(): number {
    return (this.studyMsBefore ?? 0) + timeInFront() - this.openedAt;
  }

  get submitting(): boolean {
    return this.submission !== null;
  }

  /** Neither finished nor being left. */
  get isRunning(): boolean {
    return !this.sessionFinished && !this.exiting;
  }

  /** With the phone's own verdict, as long as the server's is not there. */
  get currentQuestion(): ClassicExerciseQuestion & { localAnswered: boolean } {
    const question = this.questions[this.currentIndex] ?? blankQuestion;
    const verdict = Object.hasOwn(this.localFeedback, question.questionKey) && this.localFeedback[question.questionKey];
    return { ...question, ...verdict, localAnswered: Boolean(verdict) };
  }

  get answered(): boolean {
    const { answered, localAnswered } = this.currentQuestion;
    return answered || localAnswered;
  }

  get answerCorrect(): boolean {
    return this.answered && this.currentQuestion.isCorrect;
  }

  get isLastQuestion(): boolean {
    return this.questions.length > 0 && this.currentIndex === this.questions.length - 1;
  }

  /** Something that the learner has done is not on the server yet. */
  get hasUnsavedAnswers(): boolean {
    return this.bundleActivating || this.bundlePending > 0;
  }

  get liveScope(): string {
    return this.sessionId && !this.sessionFinished ? `classic-practice:${this.sessionId}` : '';
  }

  get classicBundleScope(): ClassicGroupRequest {
    return classicGroupRequest(this.context);
  }

  bundleIdentity(): ClassicBundleIdentity {
    return getClassicBundleIdentity(platform.storage, this.classicBundleScope);
  }

  isIdentityCurrent(identity: ClassicBundleIdentity): boolean {
    return isClassicBundleIdentityCurrent(identity, platform.storage, this.classicBundleScope);
  }

  isFenceCurrent(): boolean {
    return !this.fence || this.isIdentityCurrent(this.fence);
  }

  isSameAccount(): boolean {
    return captureRequestIdentity(platform.storage).account === this.storageAccountId;
  }

  /** No later round of the book has begun on this phone. */
  canPersistCurrentGeneration(): boolean {
    const { workbook_id: book, restart_generation: generation } = this.context;
    const account = this.storageAccountId;
    return Boolean(account && book) && readRestartGeneration(platform.storage, account, book) <= generation;
  }

  captureClassicAnswerIdentity(): ClassicAnswerIdentity {
    return { identity: this.bundleIdentity(), seq: this.loadSeq, clientToken: this.context.client_token };
  }

  isCurrentClassicAnswer({ identity, seq, clientToken }: ClassicAnswerIdentity, sessionId = this.sessionId): boolean {
    return (
      this.isRunning &&
      seq === this.loadSeq &&
      sessionId === this.sessionId &&
      clientToken === this.context.client_token &&
      bundleIdentityKey(identity) === bundleIdentityKey(this.fence ?? identity) &&
      this.isSameAccount() &&
      this.isIdentityCurrent(identity) &&
      this.canPersistCurrentGeneration()
    );
  }

  /** Takes a context with a client token of its own, and stores it. */
  adoptContext(context: ExerciseContext): void {
    this.context = context;
    this.resumeKey = learningKeys.exerciseResume(
      this.storageAccountId,
      context.restart_generation,
      context.client_token,
    );
    this.storeContext();
  }

  storeContext(): void {
    writeRecord(platform.storage, this.contextKey, this.context);
  }

  get contextKey(): string {
    return learningKeys.exerciseContext(this.storageAccountId);
  }

  readResume(): ResumeFields | null {
    const record = readRecord<ResumeRecord>(platform.storage, this.resumeKey);
    return record?.client_token === this.context.client_token ? record : null;
  }

  resumedSessionId(): number {
    return positiveId(this.readResume()?.session_id);
  }

  saveResume(): void {
    if (!this.sessionId || !this.canPersistCurrentGeneration()) return;
    const record: ResumeRecord = {
      client_token: this.context.client_token,
      restart_generation: this.context.restart_generation,
      business_date: studyDay(),
      session_id: this.sessionId,
      current_index: this.currentIndex,
      study_ms: this.studyMs,
      error_entry_ids: [...this.errorEntryIds],
      updated_at: Date.now(),
    };
    writeRecord(platform.storage, this.resumeKey, record);
  }

  removeResume(): void {
    removeRecord(platform.storage, this.resumeKey);
  }

  /** With the context: the same group then begins a new session. */
  clearResume(): void {
    this.removeResume();
    removeRecord(platform.storage, this.contextKey);
  }

  get queue(): Queue {
    return { questions: this.questions, skipped: this.skippedItems, unavailable: this.unavailableItems };
  }

  set queue({ questions, skipped, unavailable }: Queue) {
    this.questions = questions;
    this.skippedItems = skipped;
    this.unavailableItems = unavailable;
  }

  indexOfQuestion(id: number): number {
    return this.questions.findIndex((question) => question.id === id);
  }

  updateQuestion(id: number, changes: Partial<ClassicExerciseQuestion>): void {
    this.questions = this.questions.map((question) => (question.id === id ? { ...question, ...changes } : question));
  }

  /** The error of a paused outbox stays: its link is the only way to get the outbox going again. */
  clearSubmitError(): void {
    if (!this.outbox?.paused) this.submitError = '';
  }

  clearCorrectAutoAdvance(): void {
    this.autoAdvance?.callOff();
    this.autoAdvance = null;
  }

  /** Drops the answers that are not sent, with their verdicts. */
  dropOutbox(): void {
    this.outbox?.stop();
    this.outbox = null;
    this.localFeedback = {};
    this.bundlePending = 0;
  }

  /** From here on the server judges. */
  dropBundle(): void {
    this.dropOutbox();
    this.bundle = null;
    this.activatedSessionId = 0;
    this.bundleActivating = false;
  }
}
