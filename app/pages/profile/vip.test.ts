// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { defaultSupportEmail } from '../../config';
import { openApp } from '../../testing/openApp';

// The first two taps stay on the page and each raise a toast. The legal text comes last because it
// leaves the page, and the clipboard must still hold the address then.
it('copies the address for feedback, says that there is no store to rate in, and leads to the legal texts', async () => {
  const app = await openApp('/pages/profile/vip');
  for (const name of ['复制意见反馈邮箱', '给我们好评', '隐私政策']) await app.tap(name);
  expect(app.phone.toasts).toEqual(['邮箱已复制', '应用上架后即可前往应用商店评价']);
  expect([app.phone.clipboard, app.address()]).toEqual([defaultSupportEmail, '/pages/profile/privacy']);
});
