/*
 * Walks photos from the file chooser into a saved note and on to the viewer that fills the screen,
 * then turns a row of filters by mouse wheel. The note is made on a phone and opened again by its
 * id on a computer of the same learner, so that both look at the same three pictures. What
 * viewerOn returns works on one page only, hence one for each device.
 */
import type { Page } from '@playwright/test';
import { isTold } from './kit/browser';
import { tapTwice, swipeFinger } from './kit/finger';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { tap } from './steps/tap';

const COMPUTER = { hasTouch: false, isMobile: false, viewport: { width: 1280, height: 900 } };

/** The pictures on the whole screen. */
function viewerOn(phone: Page) {
  const viewer = phone.getByRole('dialog', { name: '图片' });
  const middle = async () => {
    const { x, y, width, height } = (await viewer.boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  // Measured as drawn, so enlarging by a CSS transform counts too. The widest picture decides,
  // whichever is on show.
  const largest = () =>
    viewer.locator('img').evaluateAll((images) => Math.max(...images.map((one) => one.getBoundingClientRect().width)));
  return {
    middle,
    viewer,
    /** Until it has come to rest: two taps on what moves past may meet two pictures. */
    shows: async (place: string) => {
      await expect(viewer.getByText(place)).toBeVisible();
      await (await viewer.locator('img').first().elementHandle())!.waitForElementState('stable');
    },
    isEnlarged: () => expect.poll(largest).toBeGreaterThan(600),
    isClosed: () => expect(viewer).toBeHidden(),
  };
}

test('photos go with a note that is saved at once, and are looked at by finger, mouse and keyboard', async ({
  learner,
  phone,
}) => {
  const editor = await openAt(phone, '/pages/notes/edit');
  const photo = await phone.evaluate(() =>
    Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 }).toDataURL('image/jpeg'),
  );
  await editor.getByPlaceholder('请输入标题').fill('三张图');
  await editor.getByPlaceholder('学习心得').fill('见图');
  // Waited for before the taps and not awaited yet: the event comes during the last tap and would
  // be missed afterwards.
  const chooser = phone.waitForEvent('filechooser');
  await tap(phone, '添加图片', '从相册选择', '继续');
  // A data URL carries its base64 after the comma.
  const buffer = Buffer.from(photo.split(',')[1]!, 'base64');
  await (await chooser).setFiles(['a', 'b', 'c'].map((name) => ({ name, buffer, mimeType: 'image/jpeg' })));
  await tap(phone, '保存');
  await isTold(phone, '保存成功');
  const { list } = await learner.get<{ list: { id: number }[] }>('/note/list');
  const address = `/pages/notes/detail?id=${list[0]!.id}`;

  const touched = viewerOn(phone);
  const first = (await openAt(phone, address)).getByRole('button', { name: '查看第 1 张图片' });
  await first.tap();
  await touched.shows('1 / 3');
  await swipeFinger(phone, await touched.middle(), -150);
  await touched.shows('2 / 3');
  await tapTwice(touched.viewer);
  await touched.isEnlarged();
  const { x, y } = await touched.middle();
  await phone.touchscreen.tap(x, y);
  await touched.isClosed();

  const computer = await learner.newPhone(COMPUTER);
  const clicked = viewerOn(computer);
  await (await openAt(computer, address)).getByRole('button', { name: '查看第 1 张图片' }).click();
  await tap(computer, '下一张');
  await clicked.shows('2 / 3');
  const place = await clicked.middle();
  await computer.mouse.move(place.x, place.y);
  const { mouse } = computer;
  // Sent without waiting in between, so that the two clicks follow each other fast enough for a
  // double one.
  await Promise.all([mouse.down(), mouse.up(), mouse.down(), mouse.up()]);
  await clicked.isEnlarged();
  await mouse.click(place.x, place.y);
  await clicked.isClosed();

  // Works only if closing gave the focus back to the button of the first picture, hence 1 / 3.
  await computer.keyboard.press('Enter');
  await clicked.shows('1 / 3');
  // Back from the first picture leads round to the last.
  await computer.keyboard.press('ArrowLeft');
  await clicked.shows('3 / 3');
  await computer.keyboard.press('Enter');
  await clicked.isEnlarged();
  await computer.keyboard.press('Escape');
  await clicked.isClosed();
});

test('the wheel of a mouse turns a row of filters that runs off the edge', async ({ learner }) => {
  // So narrow a window that the row is too long for it in every font.
  const computer = await learner.newPhone({ ...COMPUTER, viewport: { width: 280, height: 900 } });
  const filters = (await openAt(computer, '/pages/community/qa')).locator('[aria-pressed]');
  // Without this the check at the end could pass with no turn of the wheel.
  await expect(filters.last()).not.toBeInViewport({ ratio: 1 });
  // Wheel events go to what lies under the mouse.
  await filters.first().hover();
  await computer.mouse.wheel(0, 300);
  await expect(filters.last()).toBeInViewport({ ratio: 1 });
});
