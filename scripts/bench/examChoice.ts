import { setTimeout as sleep } from 'node:timers/promises';
import type { Walk } from '../../e2e/kit/browser';
import { Install, openAt } from '../../e2e/kit/install';
import { median, percentile, row } from './figures';
import { timeToShow } from './timeToShow';

const TAPS = 40;
const SLOW_NETWORK_MS = 2000;

/** An option is drawn as chosen long before the server has heard of it. */
export async function benchExamChoice(walk: Walk): Promise<void> {
  const phone = await (await Install.start(walk)).learner().newPhone();
  const page = await openAt(phone, '/pages/exam/doing-vocab?mode=full&source=jlpt&paper_id=51&section_code=vocab');
  await page.getByRole('button', { name: /进入答题/ }).click();
  await phone.route('**/api/practice/**', (route) =>
    sleep(SLOW_NETWORK_MS).then(() => route.continue().catch(() => {})),
  );

  const times: number[] = [];
  for (let tap = 0; tap < TAPS; tap += 1) {
    const drawn = timeToShow(phone, { selector: '[role="radio"][aria-checked="true"]', text: 'AB'[tap % 2] });
    await page
      .getByRole('radio')
      .nth(tap % 2)
      .click();
    times.push(await drawn);
  }
  row(`tap to chosen option, network ${SLOW_NETWORK_MS} ms, median`, median(times), 'ms');
  row(`tap to chosen option, network ${SLOW_NETWORK_MS} ms, 95 %`, percentile(times, 0.95), 'ms');
}
