// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { offline, refuse } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import AgreementPage from './agreement.vue';
import PrivacyPage from './privacy.vue';

/**
 * An answer that the agreement page accepts. The other tests spread it and change a field, to get
 * one that must be turned down or one that suits the privacy page.
 */
const published = { key: 'user_agreement', category: 'app_protocol', content: '<p>新的条款</p>' };
const BUILT_IN = '当前为内置版本，联网后可获取最新协议';

it('shows the published text, which is asked for before there is consent and tells nothing of the reader', async () => {
  const phone = newPhone();
  // Takes the stored consent away, so a page that waited for it would send no request and fail
  // below.
  phone.platform.storage.remove('app_privacy_consent_version');
  phone.answer('/protocol/detail', published);
  const page = await openPage(phone, AgreementPage, '/pages/profile/agreement');
  expect(page.text()).toMatch(/^用户协议已获取最新协议打开在线协议 ?新的条款$/);
  const [request] = phone.asked('/protocol/detail');
  expect(request).toMatchObject({ headers: { Accept: 'application/json' }, credentials: false });
  expect(request?.url).toMatch(/\/api\/protocol\/detail\?key=user_agreement$/);
});

// The first cases bring no usable answer, though the 500 carries the good document. The others
// arrive well but have the wrong key, the wrong category, blank text, the placeholder, or no text
// outside of a script.
it.each([
  offline(),
  refuse('maintenance'),
  { statusCode: 500, data: { code: 1, data: published } },
  { ...published, key: 'privacy_policy' },
  { ...published, category: 'article' },
  { ...published, content: ' ' },
  { ...published, content: '<p>初始化占位</p>' },
  { ...published, content: '<p> </p><script>甲</script>' },
])('keeps the built-in text when the answer is %j', async (answer) => {
  const phone = newPhone();
  phone.answer('/protocol/detail', answer);
  const page = await openPage(phone, AgreementPage, '/pages/profile/agreement');
  expect(page.text()).toContain(BUILT_IN);
  expect(page.text()).toContain('Varnelo 用户服务协议');
  // The notice in the page is the whole report of the failure; no toast comes on top.
  expect(phone.toasts).toEqual([]);
});

it('asks again on demand, and opens the document outside of the app', async () => {
  const phone = newPhone();
  phone.answer('/protocol/detail', offline());
  const page = await openPage(phone, PrivacyPage, '/pages/profile/privacy');
  expect(page.text()).toContain('Varnelo 隐私政策');
  // The key has to be changed as well, since each page accepts just its own document.
  phone.answer('/protocol/detail', { ...published, key: 'privacy_policy' });
  await page.tap('重新获取最新协议');
  await settle();
  expect(page.text()).toContain('新的条款');
  expect(page.text()).not.toContain('重新获取最新协议');

  await page.tap('打开在线协议');
  // Here openOutside is still the one the test phone came with, and the tap ends in the toast. The
  // replacement below records the address instead, and no second toast is checked for.
  expect(phone.toasts).toEqual(['无法打开在线协议，请稍后重试']);
  const opened: string[] = [];
  phone.platform.device.openOutside = async (url) => void opened.push(url);
  await page.tap('打开在线协议');
  expect(opened).toEqual([expect.stringMatching(/\/api\/protocol\/view\?key=privacy_policy$/)]);
});
