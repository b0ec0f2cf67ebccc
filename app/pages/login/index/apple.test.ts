/*
 * Runs the availability check over a table of device reports: osVersion decides where it is
 * filled, system stands in for it, and a report without digits counts as unsupported.
 */
import { expect, it } from 'vitest';
import { isAppleSignInAvailable } from './apple';

it.each([
  ['iOS', '13.0', '', true],
  ['ios', '', 'iOS 17.2', true],
  ['ios', '12.5', '', false],
  ['ios', '', '', false],
  ['android', '14', '', false],
  ['web', '17.2', '', false],
])('offers Apple on %s %s%s: %s', (platform, osVersion, system, expected) => {
  const systemInfo = () =>
    ({ platform, osVersion, system }) as ReturnType<Parameters<typeof isAppleSignInAvailable>[0]['systemInfo']>;
  expect(isAppleSignInAvailable({ systemInfo })).toBe(expected);
});
