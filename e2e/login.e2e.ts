/*
 * Proves that a login outlives a reload: the first tab must come back on top, without a second
 * login.
 */
import { logInNewLearner, type Roads } from './browser';

export default {
  'a new learner logs in with the code from the banner and stays logged in after a reload': async (walk) => {
    const page = await walk.openPhone(await walk.startServer());
    await logInNewLearner(page);
    await page.reload();
    await page.locator('[data-route="pages/index/index"]:not([inert])').waitFor();
  },
} satisfies Roads;
