import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type { PaperRow } from '../../../contract/exam/results';
import type { ExamSessionRecord } from '../../../contract/exam/session';
import type { SessionRecord } from '../../../contract/vocabulary/exercise';
import type {
  CandidateGroupRecord,
  LearningTaskRecord,
  PreparationRecord,
  WarmupRecord,
} from '../../../contract/vocabulary/learning';
import type { ReviewQueuePage } from '../../../contract/vocabulary/review';
import type { LearningDashboard } from '../../../contract/vocabulary/workbook';
import type { Random } from '../../../server/questions/random';
import { SimulatedLearner } from '../../learners/simulatedLearner';
import type { Connection } from './connection';

/** The app's own periods: of the live checks of cards, exercise and paper; of the support badge and the usage events. */
const LIVE_CHECK_MS = 5000;
const BACKGROUND_MS = 15_000;

/** How long a brisk learner looks at each thing, on average. */
const LOOK_MS = { page: 3000, card: 5000, question: 4000, choice: 8000 } as const;

/** Visits are short, so that their costly beginnings and ends weigh more than they do in life. */
const MOST = { groups: 3, reviews: 20, choices: 20 } as const;

const GROUP_WORDS = 5;
const CARDS_AHEAD = 4;
const PAPER_SHARE = 0.3;
const REVIEW_SHARE = 0.2;

/** The task that the app gets ready at its start. */
interface WarmStart {
  request: object;
  candidate: CandidateGroupRecord;
}

/** One learner from opening the app to putting it away, with the requests that its pages make, in their order. */
export class Visit {
  readonly #learner;
  /** What the page on top asks for again and again. */
  #liveCheck: (() => Promise<unknown>) | undefined;

  constructor(
    private readonly connection: Connection,
    private readonly random: Random,
    /** Ends the visit at its next pause, by throwing its reason. */
    private readonly closing: AbortSignal,
  ) {
    this.#learner = new SimulatedLearner(connection.send, random);
  }

  /** Throws what has failed, once nothing is under way any more. */
  async run(): Promise<void> {
    const left = new AbortController();
    const signal = AbortSignal.any([left.signal, this.closing]);
    const every = async (ms: number, ask: () => Promise<unknown> | undefined): Promise<void> => {
      while (await sleep(ms, true, { signal }).catch(() => false)) await ask();
    };
    const outcomes = await Promise.allSettled([
      this.#use().finally(() => left.abort()),
      every(LIVE_CHECK_MS, () => this.#liveCheck?.()),
      every(BACKGROUND_MS, () => Promise.all([this.#get('/support/unreadCount'), this.#reportUsage()])),
    ]);
    const failure = outcomes.findLast((outcome) => outcome.status === 'rejected');
    if (failure) throw failure.reason;
  }

  async #use(): Promise<void> {
    const warmStart = await this.#launch();
    const wish = this.random();
    if (wish < PAPER_SHARE) return this.#sitPaper();
    await this.#vocabularyHome();
    await (wish < PAPER_SHARE + REVIEW_SHARE ? this.#review() : this.#study(warmStart));
    this.#liveCheck = undefined;
    await this.#vocabularyHome();
  }

  async #launch(): Promise<WarmStart> {
    const shared = ['/user/index', '/leaderboard/preview', '/support/unreadCount'];
    const [{ workbook }] = await Promise.all([
      this.#learner.get<LearningDashboard>('/workbook/current'),
      this.#get(...shared),
    ]);
    const request = { workbook_id: workbook!.id, client_token: randomUUID() };
    const { prepare_id, prepared_data } = await this.#learner.post<WarmupRecord>(
      '/workbook/learningTaskWarmup',
      request,
    );
    const candidate = await this.#learner.post<CandidateGroupRecord>('/workbook/learningTaskPrepareClassicGroup', {
      prepare_id,
      ordered_entry_ids: prepared_data.entry_ids,
    });
    await this.#reportUsage();
    await this.#get(...shared, '/workbook/current', '/dict/hotSearch', '/notification/unreadCount');
    await this.#lookAt('page');
    return { request, candidate };
  }

  async #vocabularyHome(): Promise<void> {
    await this.#get('/learning/stats', '/workbook/current', '/workbook/my', '/leaderboard/preview');
    await this.#lookAt('page');
  }

  async #study({ request, candidate }: WarmStart): Promise<void> {
    const { task } = await this.#learner.post<Required<PreparationRecord>>('/workbook/learningTaskPrepare', {
      ...request,
      include_initial_data: 1,
      candidate_prepare_id: candidate.prepare_id,
      candidate_token: candidate.candidate_token,
    });
    const words = Math.min(task.entry_ids.length, this.#upTo(MOST.groups) * GROUP_WORDS);
    for (let first = 0; first < words; first += GROUP_WORDS)
      await this.#studyGroup(task, first, first === 0 ? candidate.candidate_token : undefined);
  }

  async #studyGroup(task: LearningTaskRecord, first: number, preparedAs?: string): Promise<void> {
    const learner = this.#learner;
    const group = {
      workbook_id: task.workbook_id,
      task_id: task.task_id,
      restart_generation: task.restart_generation,
      source: 'classic_interleave',
      preparation_token: preparedAs ?? randomUUID(),
      entry_ids: task.entry_ids.slice(first, first + GROUP_WORDS),
    };
    if (!preparedAs) await learner.post('/workbook/classicPracticePrepare', group);
    await learner.post('/workbook/classicPracticePreview', group);
    for (const at of group.entry_ids.keys()) await this.#readCard(task.entry_ids.slice(first + at));

    await this.#get('/study_setting/get');
    const creation = { ...group, client_token: randomUUID() };
    const exercise = await learner.post<SessionRecord>('/workbook/classicPracticeCreate', creation);
    const session = { session_id: exercise.session_id };
    this.#liveCheck = () => learner.get('/workbook/classicPracticeContentRevision', session);
    await learner.exercise(exercise, async ({ entry_id, attempt_no, audio_url }) => {
      if (attempt_no === 1) await learner.post('/workbook/classicPracticeCardViewed', { ...session, entry_id });
      if (attempt_no === 1 && audio_url) await this.connection.play(audio_url);
      await this.#lookAt('question');
    });
    await learner.get('/workbook/classicPracticeState', session);
  }

  /** The first of these words; the cards of the next ones are fetched ahead. */
  async #readCard([entryId, ...next]: number[]): Promise<void> {
    const entry = { entry_id: entryId };
    const card = () => Promise.all([this.#get(`/dict/entries/id/${entryId}`), this.#star(entry)]);
    this.#liveCheck = () => this.#learner.get('/dict_entry/contentRevision', entry).then(card);
    await card();
    await this.#get(...next.slice(0, CARDS_AHEAD).map((id) => `/dict/entries/id/${id}`));
    await this.#lookAt('card');
  }

  async #review(): Promise<void> {
    const { list } = await this.#learner.get<ReviewQueuePage>('/workbook/learningReviewQueue');
    for (const { entry_id, task_key, business_date } of list.slice(0, this.#upTo(MOST.reviews))) {
      await this.#lookAt('question');
      const result = this.#upTo(5) === 1 ? 'unknown' : 'known';
      const judgement = { entry_id, task_key, business_date, result, client_token: randomUUID() };
      await this.#learner.post('/workbook/learningReviewSubmit', judgement);
    }
  }

  async #sitPaper(): Promise<void> {
    const learner = this.#learner;
    await this.#get('/practice/stats');
    await this.#lookAt('page');
    const { list: papers } = await learner.get<{ list: PaperRow[] }>('/practice/paperList');
    await this.#lookAt('page');
    const scope = { mode: 'full', paper_id: papers[this.#upTo(papers.length) - 1]!.paper_id };
    await learner.get('/practice/sessionOngoing', scope);
    const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', scope);
    // Once for the page, and once more for its first live check.
    await learner.get('/practice/sessionQuestions', { session_id });
    this.#liveCheck = () => learner.get('/practice/sessionContentRevision', { session_id });
    await learner.answerPaper(session_id, this.#upTo(MOST.choices), async (question_item_id) => {
      await learner.post('/practice/jumpQuestion', { session_id, question_item_id });
      await this.#lookAt('choice');
    });
  }

  #reportUsage(): Promise<unknown> {
    const events = ['page_stay', 'module_enter'].map((event_name) => ({
      event_id: randomUUID(),
      event_name,
      occurred_at: Math.floor(Date.now() / 1000),
      app_session_id: randomUUID(),
      module: 'vocab',
      page_key: 'vocab_classic',
      page_role: 'learn',
      mode: 'classic',
      exam_type: '',
      target_type: '',
      target_id: '',
      duration_ms: 5000,
      props: {},
    }));
    return this.#learner.post('/analytics/batch', { events });
  }

  #star = (entry: Record<string, unknown>): Promise<unknown> => this.#learner.get('/favorite/wordFolders', entry);

  #get = (...paths: string[]): Promise<unknown> => Promise.all(paths.map((path) => this.#learner.get(path)));

  #upTo = (most: number): number => 1 + Math.floor(this.random() * most);

  async #lookAt(thing: keyof typeof LOOK_MS): Promise<void> {
    await sleep(LOOK_MS[thing] * (0.5 + this.random()), null, { signal: this.closing }).catch(() => {});
    this.closing.throwIfAborted();
  }
}
