import { chromium } from '@playwright/test';
import { Walk } from '../../e2e/kit/browser';
import { launchOptions } from '../../e2e/kit/chromium';
import { benchAccount } from './account';
import { benchCommunity } from './community';
import { benchDictionary } from './dictionary';
import { benchExercise } from './exercise';
import { benchExam } from './exam';
import { benchExamChoice } from './examChoice';
import { benchKaoyan } from './kaoyan';
import { benchMixedLoad } from './mixed/mixedLoad';
import { benchReview } from './review';
import { benchExamListening } from './examListening';
import { benchForgotten } from './forgotten';
import { benchHome } from './home';
import { benchHostile } from './hostile/hostile';
import { benchPages } from './pages';
import { benchShop } from './shop';
import { benchShadowing } from './shadowing';
import { benchFirstCard } from './firstCard';
import { benchStart } from './start';
import { benchTaps } from './taps';
import { benchVideo } from './video';
import { benchTraining } from './training';
import { benchWordbooks } from './wordbooks';
import { benchWrites } from './writes';

/** `npm run bench`, or `npm run bench -- dictionary`: the figures that count. What takes a walk measures the built app in a real browser. */
const benches: Record<string, (walk: Walk, sizes: number[]) => Promise<void> | void> = {
  account: benchAccount,
  community: benchCommunity,
  dictionary: benchDictionary,
  exercise: benchExercise,
  exam: benchExam,
  'exam-choice': benchExamChoice,
  kaoyan: benchKaoyan,
  mixed: benchMixedLoad,
  review: benchReview,
  'exam-listening': benchExamListening,
  forgotten: benchForgotten,
  home: benchHome,
  hostile: benchHostile,
  pages: benchPages,
  shop: benchShop,
  shadowing: benchShadowing,
  'first-card': benchFirstCard,
  start: benchStart,
  taps: benchTaps,
  video: benchVideo,
  training: benchTraining,
  wordbooks: benchWordbooks,
  writes: benchWrites,
};

const wanted = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(benches);
const browser = await chromium.launch(launchOptions());
try {
  for (const wish of wanted) {
    const [name = '', sizes] = wish.split('=');
    const bench = benches[name];
    if (!bench) throw new Error(`There is no bench "${name}", only: ${Object.keys(benches).join(', ')}`);
    console.log(`\n— ${name}`);
    const walk = new Walk(browser);
    try {
      await bench(walk, sizes?.split(',').map(Number) ?? []);
    } finally {
      await walk.end();
    }
  }
} finally {
  await browser.close();
}
