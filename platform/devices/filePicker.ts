import { failureText } from '../failure';
import type { Files } from '../platform';

const MAX_BYTES = 1_048_576;

/** The plugin that lets a person pick one CSV file. Each call ends in exactly one of its two callbacks. */
export function createFilePicker(files: Pick<Files, 'chooseFile'>) {
  let isOpen = false;
  return {
    pickCsvFileByJs(success: (path: string, name: string) => void, fail: (code: string) => void): void {
      if (isOpen) return fail('file_picker_busy');
      if (!files.chooseFile) return fail('file_picker_failed');
      isOpen = true;
      files
        .chooseFile({ extensions: ['csv'] })
        .finally(() => (isOpen = false))
        .then(
          ({ path, name, size }) => {
            if (!/\.csv$/i.test(name)) fail('file_picker_not_csv');
            else if (size > MAX_BYTES) fail('file_picker_too_large');
            else success(`file://${encodeURIComponent(path)}`, name);
          },
          (failure: unknown) =>
            fail(/cancel/i.test(failureText(failure)) ? 'file_picker_cancelled' : 'file_picker_failed'),
        );
    },
  };
}
