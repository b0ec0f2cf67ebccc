import { failureText } from '../../../../platform/failure';
import type { NativeRuntime, Platform } from '../../../../platform/platform';
import { freeWithPage } from '../../../utils/chosenFiles';
import { decodeText } from '../../../utils/text/decodeText';

export interface PickedFile {
  path: string;
  name: string;
}

interface FilePickerPlugin {
  pickCsvFileByJs?(success: (path?: string, name?: string) => void, fail: (code?: string) => void): void;
}

class FilePickerError extends Error {
  constructor(readonly code: string) {
    super(code);
  }
}

const NOT_CSV = '请选择 CSV 文件';

const pickerTexts: ReadonlyMap<string, string> = new Map([
  ['file_picker_busy', '文件选择器已打开，请稍候'],
  ['file_picker_not_csv', NOT_CSV],
  ['file_picker_too_large', 'CSV 文件不能超过 1MB'],
]);

const pluginOf = (native?: NativeRuntime) => native?.plugin?.('varnFilePicker') as FilePickerPlugin | undefined;

const lastPartOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

const isCsvFilePickerAvailable = (native?: NativeRuntime): boolean =>
  typeof pluginOf(native)?.pickCsvFileByJs === 'function';

/** The phone's own document picker. Rejects with an error whose `code` says why there is no file. */
export function pickCsvFile(native?: NativeRuntime): Promise<PickedFile> {
  return new Promise((resolve, reject) => {
    const fail = (code?: string): void => reject(new FilePickerError(code || 'file_picker_failed'));
    const succeed = (address?: string, name?: string): void => {
      const path = address?.startsWith('file://') ? decodeText(address.slice('file://'.length)) : address;
      if (path) resolve({ path, name: name || lastPartOf(path) });
      else fail();
    };
    if (!isCsvFilePickerAvailable(native)) return fail('file_picker_unavailable');
    try {
      pluginOf(native)?.pickCsvFileByJs?.(succeed, fail);
    } catch {
      fail();
    }
  });
}

/**
 * Lets the learner choose a CSV file in whatever way this phone has; `null`, with the reason shown, when none was chosen. Browsers open their
 * chooser only straight from a tap: nothing may be awaited before this call.
 */
export async function chooseCsvFile(platform: Platform): Promise<PickedFile | null> {
  const { native, files, ui } = platform;
  const freeLater = freeWithPage(platform);
  const refuse = (title: string): null => {
    ui.toast({ title });
    return null;
  };
  try {
    const file = await (isCsvFilePickerAvailable(native)
      ? pickCsvFile(native)
      : files.chooseFile?.({ extensions: ['csv'] }));
    if (!file) return refuse('当前平台暂不支持文件选择');
    if (!file.path) return refuse('未获取到文件');
    // Another app's own file is not ours to remove.
    if (!isCsvFilePickerAvailable(native)) freeLater([file.path]);
    const name = file.name || lastPartOf(file.path);
    return /\.csv$/i.test(name) ? { path: file.path, name } : refuse(NOT_CSV);
  } catch (failure) {
    const code = failureText(failure);
    return /cancel/i.test(code) ? null : refuse(pickerTexts.get(code) ?? '无法打开文件选择器，请重试');
  }
}
