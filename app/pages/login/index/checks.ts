import { platform } from '../../../../platform/current';

export const isMobile = (text: string): boolean => /^1\d{10}$/.test(text);
export const isCode = (text: string): boolean => /^\d{6}$/.test(text);

export const MUST_AGREE = '请先阅读并同意用户协议';

/** Shows what the first check that fails has to say. */
export function passes(...checks: (readonly [passed: boolean, otherwise: string])[]): boolean {
  const failed = checks.find(([passed]) => !passed);
  if (failed) platform.ui.toast({ title: failed[1] });
  return !failed;
}
