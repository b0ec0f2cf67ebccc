// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';
import { register } from './fileStore';
import { createFiles } from './files';

afterEach(() => {
  // The timers and globals belong to all tests of the file, so what one test replaced would reach
  // the next.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X)';
const PIXEL = 'Mozilla/5.0 (Linux; Android 15)';

// Each row gives the name of the error with which sharing is refused, then the answer of
// saveToAlbum, then the name under which a link was clicked, which stays empty when there was no
// download.
it.each([
  ['an iPhone offers to keep a picture', IPHONE, undefined, 'chosen', ''],
  ['nothing is said to who closes that offer', IPHONE, 'AbortError', 'chosen', ''],
  ['an iPhone that offers nothing downloads it', IPHONE, 'NotAllowedError', 'downloads', 'Varnelo 海报.png'],
  ['other phones download it', PIXEL, undefined, 'downloads', 'Varnelo 海报.png'],
])('%s', async (_case, userAgent, refusal, place, download) => {
  const shared: string[] = [];
  const share = async ({ files = [] }: ShareData) => {
    shared.push(files[0]!.name);
    if (refusal) throw new DOMException('', refusal);
  };
  vi.stubGlobal('navigator', { userAgent, canShare: () => true, share });
  let downloaded = '';
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    downloaded = this.download;
  });

  const path = register(new Blob(['…'], { type: 'image/png' }), 'picture.png');
  expect(await createFiles().saveToAlbum?.(path, 'Varnelo 海报.png')).toBe(place);
  // A refused share has still been asked for once. The other phone is not asked although canShare
  // says yes, so it is the user agent that decides.
  expect(shared).toEqual(userAgent === IPHONE ? ['Varnelo 海报.png'] : []);
  expect(downloaded).toBe(download);
});

it('ends a choice also where the browser does not tell that its chooser was closed', async () => {
  vi.useFakeTimers();
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {});
  const choice = createFiles().chooseImages();
  // The mocked click opens nothing, so neither change nor cancel comes. This touch starts the last
  // wait, and with no files in the input its end is a cancel.
  dispatchEvent(new Event('pointerdown'));
  vi.runAllTimers();
  await expect(choice).rejects.toThrow('cancel');
});
