/*
 * Checks that a page's hold on the painted strip is unique, ends on release and never throws, with
 * a Set standing in for the plugin.
 */
import { expect, it } from 'vitest';
import { usePlatform } from '../../platform/current';
import { createFakePhone } from '../../platform/fake/fakePlatform';
import { acquirePageSafeArea, releasePageSafeArea } from './pageSafeArea';

/**
 * The native runtime says iOS in every case, so the reported system alone makes the difference.
 */
function phoneWith(system: string, plugin: object) {
  const phone = createFakePhone();
  phone.systemInfo.platform = system;
  phone.platform.native = { os: 'iOS', plugin: () => plugin };
  usePlatform(phone.platform);
}

it('holds the strip under a new owner each time, on iOS only', () => {
  const held = new Set<string>();
  const plugin = { showPageSafeAreaByJs: held.add.bind(held), hidePageSafeAreaByJs: held.delete.bind(held) };
  phoneWith('android', plugin);
  expect(acquirePageSafeArea('learning-data')).toBe('');

  phoneWith('iOS', plugin);
  const [first, second] = [acquirePageSafeArea('learning-data'), acquirePageSafeArea('learning-data')];
  releasePageSafeArea(first);
  // The sequence ends in 2 because the attempt on Android returned before counting.
  expect(second).toMatch(/^learning-data-\d+-2$/);
  expect([...held]).toEqual([second]);
});

it('holds nothing where the plugin fails', () => {
  // An empty plugin makes both calls throw.
  phoneWith('ios', {});
  expect(acquirePageSafeArea('learning-data')).toBe('');
  expect(() => releasePageSafeArea('learning-data-1-1')).not.toThrow();
});
