/*
 * Builds one lookup from route to labels, which the exam analytics read for the current page when
 * a request or answer says too little. Groups of pages give their folder and shared labels,
 * `pagesOf` merges each row into them, and the resulting pairs become a single object when the
 * module loads. A folder may appear in several groups with different roles. If two groups named
 * the same route, the later one would silently win. A route that is not listed gives `undefined`,
 * so readers need a fallback.
 */
import type { AnalyticsModule } from './analyticsEvent';

/**
 * Module, page key and role are required. The other labels need a fallback where they are read:
 * exam_score, for one, has neither an exam type nor a question type.
 */
export interface PageAnalyticsEntry {
  module: AnalyticsModule;
  /**
   * Not unique: pages/quiz/stats and pages/profile/practice-stats both carry exam_stats, so a page
   * key cannot be turned back into one route.
   */
  pageKey: string;
  /**
   * Does not follow from the folder: pages/learn holds select, learn and result pages.
   */
  pageRole: 'home' | 'select' | 'learn' | 'result' | 'ranking' | 'stats' | 'exchange';
  /**
   * Used for an exam session when the answer names no mode and, at its start, the request names
   * none either. On listening pages the values are those of the content types.
   */
  mode?: string;
  /**
   * The last candidate of `classifyExamType`, so it counts only when neither the request nor the
   * answer names a known family.
   */
  examType?: ExamType;
  /**
   * Also a last resort, behind the section codes and the first question. The names used below pass
   * through `questionTypes` unchanged: 'writing' matches the pattern with "writ" and comes out as
   * 'writing'.
   */
  questionType?: string;
  /** The home of a tab: every show is an entry into its module. */
  emitModuleEnter?: true;
  /** Recorded at every show. */
  viewEvent?: string;
}

/**
 * A page's label has to match a pattern of `examTypes` in examAnalytics.ts like any other
 * candidate, so a name added here without a pattern there would come out as ''. No row below
 * carries 'daily'; it can only come from a request or an answer.
 */
export type ExamType = 'jlpt' | 'gaokao' | 'kaoyan' | 'others' | 'daily';

/**
 * A group must say module and role, and a row must say its page key; merged, they supply all that
 * `PageAnalyticsEntry` requires.
 */
type Shared = Pick<PageAnalyticsEntry, 'module' | 'pageRole'> & Partial<PageAnalyticsEntry>;
/**
 * A bare string is short for a row that has nothing of its own but the page key.
 */
type Row = string | ({ pageKey: string } & Partial<PageAnalyticsEntry>);

/** Pages below one folder that have most in common; a row says its page key, and what is its own. */
const pagesOf = (area: string, shared: Shared, rows: Record<string, Row>): [string, PageAnalyticsEntry][] =>
  Object.entries(rows).map(([page, row]) => {
    // Both forms become an object here, since spreading a string would give its characters under
    // the keys 0, 1, 2 and no page key.
    const own = typeof row === 'string' ? { pageKey: row } : row;
    // What the row says is spread last and wins: `finish` below pages/learn has the role 'result'
    // although its group says 'learn'. The key has no leading slash, as in pages/learn/finish, and
    // is found only by a route written the same way.
    return [`pages/${area}/${page}`, { ...shared, ...own }];
  });

/**
 * `as const` keeps 'select' a literal type; widened to string it would no longer fit `pageRole`.
 */
const vocabSelect = { module: 'vocab', pageRole: 'select' } as const;
const vocabLearn = { module: 'vocab', pageRole: 'learn' } as const;
/**
 * Names no role, so it cannot serve as a group's shared labels alone; each group that spreads it
 * adds its own.
 */
const exam = { module: 'exam' } as const;
/**
 * For the pages where the exam type is certain. The submit dialogs spread `exam` instead, and so
 * stay without an exam type unless their row names one.
 */
const jlptLearn = { module: 'exam', pageRole: 'learn', examType: 'jlpt' } as const;
/**
 * Spread into single rows, because exam groups mix families: gaokao-listen takes this and
 * `listening`, and ends up with examType 'gaokao' and questionType 'listening'.
 */
const gaokao = { examType: 'gaokao' } as const;
const kaoyan = { examType: 'kaoyan' } as const;
/**
 * Serves both as a shared label of the JLPT listening group and inside single rows of the mixed
 * group.
 */
const listening = { questionType: 'listening' } as const;
/**
 * A whole row used under two routes, so that both report the same page key and view event. Module
 * and role come from the groups, which agree on them.
 */
const statsView = { pageKey: 'exam_stats', viewEvent: 'exam_stats_view' } as const;

/** The pages whose time is taken, by route, and how they are labelled. */
export const pageAnalyticsTable: Readonly<Record<string, PageAnalyticsEntry | undefined>> = Object.fromEntries([
  ...pagesOf('index', { module: 'home', pageRole: 'home' }, { index: { pageKey: 'dict_home', emitModuleEnter: true } }),

  ...pagesOf('practice', vocabSelect, { index: { pageKey: 'vocab_home', emitModuleEnter: true } }),
  ...pagesOf('wordbook', vocabSelect, { index: 'vocab_book_detail', select: 'vocab_book_select' }),
  ...pagesOf('learn', vocabSelect, {
    today: 'vocab_today_select',
    'word-select': 'vocab_word_select',
    'training-select': 'vocab_training_select',
    'flashcard-goal': { pageKey: 'vocab_flashcard_select', mode: 'flashcard' },
    'drill-setting': 'vocab_drill_setting',
  }),
  ...pagesOf('learn', vocabLearn, {
    classic: { pageKey: 'vocab_classic', mode: 'classic' },
    exercise: { pageKey: 'vocab_classic_exercise', mode: 'classic' },
    speed: { pageKey: 'vocab_speed', mode: 'speed' },
    flashcard: { pageKey: 'vocab_flashcard', mode: 'flashcard' },
    'training-spell': { pageKey: 'vocab_spell', mode: 'spell' },
    'training-dictation': { pageKey: 'vocab_dictation', mode: 'dictation' },
    'training-handwrite': { pageKey: 'vocab_handwrite', mode: 'handwrite' },
    finish: { pageKey: 'vocab_result', pageRole: 'result' },
  }),
  ...pagesOf(
    'review',
    { ...vocabLearn, mode: 'review' },
    {
      index: { pageKey: 'vocab_review_select', pageRole: 'select' },
      session: 'vocab_review',
      done: { pageKey: 'vocab_review_result', pageRole: 'result' },
    },
  ),
  ...pagesOf('ranking', { module: 'vocab', pageRole: 'ranking' }, { index: 'vocab_ranking' }),
  ...pagesOf(
    'profile',
    { module: 'vocab', pageRole: 'stats' },
    {
      data: { pageKey: 'vocab_stats', viewEvent: 'vocab_stats_view' },
    },
  ),

  ...pagesOf('quiz', { ...exam, pageRole: 'select' }, { index: { pageKey: 'exam_home', emitModuleEnter: true } }),
  ...pagesOf(
    'exam',
    { ...exam, pageRole: 'select' },
    {
      'type-select': 'exam_type_select',
      jlpt: { pageKey: 'exam_jlpt_select', examType: 'jlpt' },
      gaokao: { pageKey: 'exam_gaokao_select', ...gaokao },
      'gaokao-list': { pageKey: 'exam_gaokao_list', ...gaokao },
      'gaokao-detail': { pageKey: 'exam_gaokao_detail', ...gaokao },
      'gaokao-special-list': { pageKey: 'exam_gaokao_special', ...gaokao, mode: 'special' },
      kaoyan: { pageKey: 'exam_kaoyan_select', ...kaoyan },
      'kaoyan-list': { pageKey: 'exam_kaoyan_list', ...kaoyan },
      'kaoyan-detail': { pageKey: 'exam_kaoyan_detail', ...kaoyan },
      'kaoyan-special-list': { pageKey: 'exam_kaoyan_special', ...kaoyan, mode: 'special' },
      others: { pageKey: 'exam_others_select', examType: 'others' },
      'others-detail': { pageKey: 'exam_others_detail', examType: 'others' },
      'paper-list': 'exam_paper_list',
      'paper-detail': 'exam_paper_detail',
      'paper-records': 'exam_paper_records',
      'modal-continue': 'exam_modal_continue',
    },
  ),
  ...pagesOf(
    'exam',
    { ...jlptLearn, questionType: 'vocab' },
    {
      'doing-vocab': 'exam_doing_vocab',
      'card-vocab': 'exam_card_vocab',
    },
  ),
  ...pagesOf(
    'exam',
    { ...jlptLearn, questionType: 'grammar' },
    {
      'doing-grammar': 'exam_doing_grammar',
      'card-grammar': 'exam_card_grammar',
    },
  ),
  ...pagesOf(
    'exam',
    { ...jlptLearn, questionType: 'reading' },
    {
      'reading-stem': 'exam_reading',
      'reading-detail': 'exam_reading_detail',
      'reading-fill': 'exam_reading_fill',
      'reading-image': 'exam_reading_image',
      'card-reading': 'exam_card_reading',
    },
  ),
  ...pagesOf(
    'exam',
    { ...jlptLearn, ...listening },
    {
      'listen-intro': 'exam_listen_intro',
      'listen-main': 'exam_listen',
      'listen-intensive': 'exam_listen_intensive',
      'listen-self': 'exam_listen_self',
      'listen-three': 'exam_listen_three',
      'listen-four': 'exam_listen_four',
    },
  ),
  ...pagesOf(
    'exam',
    { ...exam, pageRole: 'learn' },
    {
      'modal-submit': 'exam_modal_submit',
      'modal-kaoyan-submit': { pageKey: 'exam_modal_kaoyan_submit', ...kaoyan },
      'modal-listen': { pageKey: 'exam_modal_listen', ...listening },
      'modal-listen-submit': { pageKey: 'exam_modal_listen_submit', ...listening },
      'gaokao-listen': { pageKey: 'exam_gaokao_listen', ...gaokao, ...listening },
      'gaokao-cloze1': { pageKey: 'exam_gaokao_cloze1', ...gaokao, questionType: 'cloze' },
      'gaokao-cloze2': { pageKey: 'exam_gaokao_cloze2', ...gaokao, questionType: 'cloze' },
      'gaokao-essay': { pageKey: 'exam_gaokao_essay', ...gaokao, questionType: 'writing' },
      'kaoyan-translate': { pageKey: 'exam_kaoyan_translate', ...kaoyan, questionType: 'translation' },
    },
  ),
  ...pagesOf(
    'exam',
    { ...exam, pageRole: 'result' },
    {
      analysis: 'exam_analysis',
      'modal-analysis': 'exam_modal_analysis',
      'gaokao-analysis': { pageKey: 'exam_gaokao_analysis', ...gaokao },
      'wrong-paper-detail': 'exam_wrong_detail',
      score: 'exam_score',
      'gaokao-score': { pageKey: 'exam_gaokao_score', ...gaokao },
      'kaoyan-score': { pageKey: 'exam_kaoyan_score', ...kaoyan },
      result: 'exam_result',
      'special-result': { pageKey: 'exam_special_result', mode: 'special' },
      'practice-result': 'exam_practice_result',
    },
  ),
  ...pagesOf(
    'exam',
    { ...exam, pageRole: 'stats' },
    {
      'error-stats': 'exam_error_stats',
      'kaoyan-errors': { pageKey: 'exam_kaoyan_errors', ...kaoyan },
    },
  ),
  ...pagesOf('quiz', { ...exam, pageRole: 'stats' }, { stats: statsView, history: 'exam_history' }),
  ...pagesOf('profile', { ...exam, pageRole: 'stats' }, { 'practice-stats': statsView }),

  ...pagesOf(
    'listen',
    { module: 'listen', pageRole: 'select' },
    {
      index: { pageKey: 'listen_home', emitModuleEnter: true },
      'scene-list': { pageKey: 'listen_scene_list', mode: 'scene' },
      'scene-topics': { pageKey: 'listen_scene_topics', mode: 'scene' },
      'video-list': { pageKey: 'listen_video_list', mode: 'video' },
      'article-list': { pageKey: 'listen_article_list', mode: 'article' },
      goal: { pageKey: 'listen_walkman_goal', mode: 'walkman' },
      history: 'listen_history',
    },
  ),
  ...pagesOf(
    'listen',
    { module: 'listen', pageRole: 'learn' },
    {
      video: { pageKey: 'listen_video', mode: 'video' },
      'article-player': { pageKey: 'listen_article_player', mode: 'article' },
      'article-vocab': { pageKey: 'listen_article_vocab', mode: 'article' },
      loop: { pageKey: 'listen_loop', mode: 'video' },
      walkman: { pageKey: 'listen_walkman', mode: 'walkman' },
      record: { pageKey: 'listen_record', mode: 'scene' },
      'record-flow': { pageKey: 'listen_record_flow', mode: 'scene', pageRole: 'result' },
    },
  ),

  ...pagesOf(
    'profile',
    { module: 'avatar_frame', pageRole: 'exchange' },
    {
      'avatar-frame': { pageKey: 'avatar_frame', viewEvent: 'avatar_frame_page_view' },
    },
  ),
]);
