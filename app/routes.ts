/*
 * Builds the list of route records for the page stack from compact lists of page names. Each name
 * becomes a path with its area, and `flagsOf` adds what is special about that path, by looking it
 * up in `tabs` and `still`. All this happens once, when the module loads, so both must be declared
 * above `routes`. A new page needs a name in `areas`, and a mention further down only if it
 * behaves unlike a plain page.
 */
import type { RouteRecord } from '../platform/runtime/pageStack';

/** Every page by area: the path of `classic` under `learn` is `pages/learn/classic`, and its component lies at the same place. */
const areas = {
  splash: 'index',
  'privacy-consent': 'index',
  login: 'index',
  index: 'index',
  quiz: 'index stats history',
  practice: 'index settings',
  listen: `index goal walkman record-flow scene-list history scene-topics video-list article-list article-player article-vocab
    follow-setting video loop record`,
  profile: `index achievement-list avatar-frame settings points store store-detail data practice-stats tasks remind notify notify-detail
    notify-settings study-purpose study-group study-abroad-consultation account-deletion security agreement privacy bind-phone login-log
    devices bind-email change-password edit vip contact about`,
  shop: `home category detail mine orders aftersale aftersale-apply aftersale-records rate favorites coupons settings service cart checkout
    address address-edit`,
  search: 'index cnresult',
  article: 'index detail',
  word: 'detail pronunciation comments',
  learn: `index classic today finish share-data exercise speed word-select flashcard-goal flashcard training-select training-spell
    training-handwrite training-dictation word-list-full spell-word-list word-list-today drill-setting`,
  test: 'index doing result api-test',
  review: 'index wait session done wrong',
  quest: 'index style-a style-b style-c style-d playing',
  exam: `jlpt result type-select paper-list paper-detail paper-records doing-vocab doing-grammar listen-intro listen-intensive reading-detail
    listen-main score analysis card-vocab card-grammar card-reading listen-self error-stats wrong-paper-detail favorites listen-three
    listen-four modal-submit modal-kaoyan-submit kaoyan-score kaoyan-errors kaoyan-special-list modal-listen modal-listen-submit
    modal-add-error modal-analysis modal-continue gaokao-list gaokao-detail gaokao-listen gaokao-cloze1 gaokao-cloze2 gaokao-essay
    gaokao-score special-result gaokao-analysis kaoyan-list kaoyan-detail kaoyan-translate others-detail gaokao gaokao-special-list kaoyan
    others practice-result reading-fill reading-stem reading-image`,
  wordbook: 'index filter select wrong collect folder-picker folder-detail create',
  kana: 'index',
  ranking: 'index',
  notes: 'index edit detail',
  pk: 'index find found battle victory defeat',
  team: 'index room create join task',
  community: 'qa notes ask question-detail qa-favorites',
} as const satisfies Record<string, string>;

/**
 * The position counts: it becomes `tabBarIndex`, so `pages/listen/index` has 3, and moving an
 * entry renumbers the tabs.
 */
const tabs = ['pages/index/index', 'pages/practice/index', 'pages/quiz/index', 'pages/listen/index', 'pages/shop/home'];

/** Pages that scroll inside their own areas only. */
const still = new Set(
  `login/index listen/walkman learn/classic learn/exercise test/doing quest/index exam/listen-intro exam/analysis exam/wrong-paper-detail
  learn/speed review/session listen/video quest/playing pk/found pk/battle pk/victory pk/defeat profile/study-purpose profile/study-group
  profile/study-abroad-consultation exam/reading-fill exam/reading-stem exam/reading-image learn/flashcard learn/training-handwrite
  learn/training-dictation learn/spell-word-list learn/training-spell`
    .split(/\s+/)
    .map((page) => `pages/${page}`),
);

/**
 * The first match wins, and flags of several branches are not merged. A path that needs two kinds
 * of flags needs a branch of its own.
 */
function flagsOf(path: string): Omit<RouteRecord, 'path'> {
  if (path === 'pages/splash/index') return { isEntry: true, isQuit: true, disableScroll: true };
  if (path === 'pages/privacy-consent/index') return { disableScroll: false };
  // Has to come before the lookup in `still`, which holds this page too but would give it
  // `disableScroll` alone.
  if (path === 'pages/learn/training-spell') return { disableScroll: true, softinputMode: 'adjustResize' };
  if (tabs.includes(path)) return { isQuit: true, isTabBar: true, tabBarIndex: tabs.indexOf(path) };
  if (path.startsWith('pages/exam/modal-')) return { backgroundColor: 'transparent' };
  // A plain page gets no flags at all, which leaves `disableScroll` unset and not false.
  return still.has(path) ? { disableScroll: true } : {};
}

/**
 * Splitting at any run of white space lets a list go over several lines. A list must not begin or
 * end with white space, as that would yield an empty name and a path such as `pages/quiz/`.
 */
export const routes: readonly RouteRecord[] = Object.entries(areas).flatMap(([area, pages]) =>
  pages.split(/\s+/).map((page) => {
    const path = `pages/${area}/${page}`;
    return { path, ...flagsOf(path) };
  }),
);
