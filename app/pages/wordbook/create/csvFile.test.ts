/*
 * Checks how a chosen file is read from a phone's picker or a browser's chooser, and what the
 * learner is told when there is none. The picker is faked at two depths: as a bare plugin that
 * calls back with set answers, and as the real picker on top of a fake `chooseFile`.
 */
import { expect, it } from 'vitest';
import { createFilePicker } from '../../../../platform/devices/filePicker';
import { PlatformFailure } from '../../../../platform/failure';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import type { Files } from '../../../../platform/platform';
import { chooseCsvFile, pickCsvFile } from './csvFile';

const withPlugin = (plugin: unknown) => ({ os: 'iOS', plugin: () => plugin }) as const;

it.each([
  [['file:///docs/%E8%AF%8D.csv', ''], { path: '/docs/词.csv', name: '词.csv' }],
  [['file:///docs/100%.csv', '表.csv'], { path: '/docs/100%.csv', name: '表.csv' }],
  [['/docs/a%20b.csv', ''], { path: '/docs/a%20b.csv', name: 'a%20b.csv' }],
  [['', '表.csv'], { code: 'file_picker_failed' }],
])("reads the picker's answer %o", async (answer, outcome) => {
  const native = withPlugin({ pickCsvFileByJs: (succeed: (...texts: string[]) => void) => succeed(...answer) });
  // Turns a rejection into a value, so one matcher serves files and errors.
  expect(await pickCsvFile(native).catch((error: unknown) => error)).toMatchObject(outcome);
});

const choosing =
  (name: string, size = 1): Files['chooseFile'] =>
  async () => ({ path: 'blob:a/1', name, size });
const failing =
  (text: string): Files['chooseFile'] =>
  () =>
    Promise.reject(new PlatformFailure(text));

it.each([
  ['a phone', choosing('a.png'), ['请选择 CSV 文件']],
  ['a phone', choosing('a.csv', 2e6), ['CSV 文件不能超过 1MB']],
  ['a phone', failing('chooseFile:fail cancel'), []],
  ['a phone', failing('chooseFile:fail'), ['无法打开文件选择器，请重试']],
  ['a browser', choosing('a.png'), ['请选择 CSV 文件']],
  ['a browser', failing('chooseFile:fail cancel'), []],
  ['a browser', undefined, ['当前平台暂不支持文件选择']],
])('says on %s why there is no file (%#)', async (kind, chooseFile, toasts) => {
  const { platform, toasts: shown } = createFakePhone();
  platform.files.chooseFile = chooseFile;
  // A browser has no plugin, which sends the choice through `files.chooseFile` directly.
  // Cancelling stays silent both ways.
  if (kind === 'a phone') platform.native = withPlugin(createFilePicker(platform.files));
  expect([await chooseCsvFile(platform), shown]).toEqual([null, toasts]);
});

it('leaves the first pick running when a second one is asked for', async () => {
  const { platform, toasts } = createFakePhone();
  platform.native = withPlugin(createFilePicker({ chooseFile: choosing('a.csv') }));
  // Both calls begin before either has an answer. The second is turned away and must not spoil the
  // first.
  expect(await Promise.all([chooseCsvFile(platform), chooseCsvFile(platform)])).toEqual([
    { path: 'blob:a/1', name: 'a.csv' },
    null,
  ]);
  expect(toasts).toEqual(['文件选择器已打开，请稍候']);
});
