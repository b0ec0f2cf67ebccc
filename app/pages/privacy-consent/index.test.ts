// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { newPhone, openPage, settle } from '../../testing/openPage';
import { ensurePrivacyConsent, hasPrivacyConsent, privacyConsentListeners } from '../../utils/privacyConsent';
import PrivacyConsentPage from './index.vue';

async function openWithoutConsent() {
  const phone = newPhone();
  // The stored consent is removed before the page opens, so that each test using this begins
  // without one.
  phone.platform.storage.remove('app_privacy_consent_version');
  const page = await openPage(phone, PrivacyConsentPage, '/pages/privacy-consent/index');
  return { phone, page };
}

it('lets everybody who waits for consent know at once when it is given', async () => {
  const { page } = await openWithoutConsent();
  const started = vi.fn();
  privacyConsentListeners.add(started);
  const answers = [ensurePrivacyConsent(), ensurePrivacyConsent()];
  await settle();
  // Two callers are waiting, yet they must share one consent page instead of stacking a second.
  expect(page.stack.pages()).toHaveLength(1);

  await page.tap('同意并继续');
  expect(await Promise.all(answers)).toEqual([true, true]);
  expect(started).toHaveBeenCalledOnce();
  expect(page.address()).toBe('/pages/splash/index');
  // The listeners outlive this test in the module, so one left behind could be called by later
  // ones.
  privacyConsentListeners.delete(started);
});

it('can still be given after it was refused', async () => {
  const { page } = await openWithoutConsent();
  await page.tap('暂不同意');
  expect(page.text()).toContain('您尚未同意');
  // Refusing stores no consent and leaves the page open for a second answer.
  expect(hasPrivacyConsent()).toBe(false);
  await page.tap('同意并继续');
  expect(hasPrivacyConsent()).toBe(true);
});

it('says so when the answer cannot be kept, and stays', async () => {
  const { phone, page } = await openWithoutConsent();
  // With the storage full the consent cannot be written, so the page must not go on as if it had
  // been given.
  phone.storageFull = true;
  await page.tap('同意并继续');
  expect(phone.toasts).toEqual(['同意状态保存失败，请重试']);
  expect(page.address()).toBe('/pages/privacy-consent/index');
});
