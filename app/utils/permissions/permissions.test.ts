/*
 * Exercises the picture guards and the purpose dialogs on a fake phone whose sheets and modals
 * take queued answers. The tests mostly count the modals shown: each dialog adds one, so the
 * number tells whether a purpose was explained, remembered or followed by the notice of a refusal.
 */
import { expect, it, vi } from 'vitest';
import { PlatformFailure } from '../../../platform/failure';
import { newPhone } from '../../testing/openPage';
import { installImagePermissionGuards } from './imageGuards';
import { showPermissionDeniedDialog, showPermissionPurposeDialog } from './purposeDialogs';

function openGuardedPhone() {
  const phone = newPhone();
  const { files } = phone.platform;
  const chooseImages = vi.fn(async () => ({ paths: ['temp:1.png'] }));
  const saveToAlbum = vi.fn(async () => {});
  // Must precede the installation, which keeps hold of the functions it finds.
  Object.assign(files, { chooseImages, saveToAlbum });
  installImagePermissionGuards(phone.platform);
  // The second call must change nothing; a double guard would show up as extra titles below.
  installImagePermissionGuards(phone.platform);
  return { phone, files, chooseImages, saveToAlbum, titles: () => phone.modals.map(({ title }) => title) };
}

it('asks for the source of a picture, then says what it is for, then opens it', async () => {
  const { phone, files, chooseImages, titles } = openGuardedPhone();
  // The default order is album, then camera, so index 1 picks the camera.
  phone.sheetAnswers.push(1);
  expect(await files.chooseImages({ count: 3 })).toEqual({ paths: ['temp:1.png'] });
  expect(titles()).toEqual(['相机使用说明']);
  expect(chooseImages).toHaveBeenCalledWith({ count: 3, sourceType: ['camera'] });

  // With one source there is nothing to choose from.
  await files.chooseImages({ sourceType: ['album'] });
  expect(titles()).toEqual(['相机使用说明', '相册选择说明']);
});

it('leaves pictures alone when the person steps back, and says "cancel" as the phone does', async () => {
  const { phone, files, chooseImages, saveToAlbum } = openGuardedPhone();
  const cancelled = { cancelled: true, errMsg: 'chooseImage:fail cancel permission purpose' };
  await expect(files.chooseImages()).rejects.toMatchObject(cancelled);
  // One refusal for the camera's purpose and one for saving.
  phone.modalAnswers.push(false, false);
  await expect(files.chooseImages({ sourceType: ['camera'] })).rejects.toMatchObject(cancelled);
  await expect(files.saveToAlbum?.('a.png')).rejects.toMatchObject({
    errMsg: 'saveImageToPhotosAlbum:fail cancel permission purpose',
  });
  expect(chooseImages).not.toHaveBeenCalled();
  expect(saveToAlbum).not.toHaveBeenCalled();

  // Without consent the guard stops before the purpose dialog, so the count stays at two.
  phone.platform.storage.remove('app_privacy_consent_version');
  await expect(files.chooseImages({ sourceType: ['camera'] })).rejects.toMatchObject(cancelled);
  expect(phone.modals).toHaveLength(2);
});

// One modal is the purpose alone; two means that the notice of a refusal followed. A text with
// "cancel" counts as no refusal, even beside "authorize".
it.each([
  ['saveImage:fail auth deny', 2],
  ['没有相册权限', 2],
  ['saveImage:fail cancel authorize', 1],
  ['saveImage:fail no space', 1],
])('explains where to allow it when the phone refuses: %s', async (errMsg, modals) => {
  const { phone, files, saveToAlbum } = openGuardedPhone();
  saveToAlbum.mockRejectedValue(new PlatformFailure(errMsg));
  await expect(files.saveToAlbum?.('a.png')).rejects.toMatchObject({ errMsg });
  expect(phone.modals).toHaveLength(modals);
});

it('explains the microphone once, until the phone has refused it', async () => {
  const phone = newPhone();
  const ask = () => showPermissionPurposeDialog('microphone', phone.platform);
  phone.modalAnswers.push(false);
  // The first answer is no, so nothing is remembered. The second dialog is accepted and
  // remembered, and the third call returns without one: two modals.
  expect([await ask(), await ask(), await ask()]).toEqual([false, true, true]);
  expect(phone.modals).toHaveLength(2);

  // This third modal also forgets the acceptance, so the next call explains again, as the fourth.
  // A permission that reads "denied" then forces the fifth.
  await showPermissionDeniedDialog(phone.platform);
  expect(phone.modals.at(-1)).toMatchObject({ title: '权限未开启', confirmText: '知道了', showCancel: false });
  await ask();
  phone.platform.device.microphonePermission = () => 'denied';
  await ask();
  expect(phone.modals).toHaveLength(5);
});

it('explains a public recording each time', async () => {
  const phone = newPhone();
  for (let times = 0; times < 2; times += 1) {
    // This kind is not remembered, unlike the private microphone purpose.
    expect(await showPermissionPurposeDialog('pronunciationMicrophone', phone.platform)).toBe(true);
  }
  expect(phone.modals).toHaveLength(2);
});

it('leads to the settings of the phone where it can', async () => {
  const phone = newPhone();
  const openAppSettings = vi.fn(async () => {});
  phone.platform.device.openAppSettings = openAppSettings;
  // The first notice is dismissed and the second confirmed, so the settings open exactly once.
  phone.modalAnswers.push(false, true);
  await showPermissionDeniedDialog(phone.platform);
  expect(openAppSettings).not.toHaveBeenCalled();
  await showPermissionDeniedDialog(phone.platform);
  expect(openAppSettings).toHaveBeenCalledOnce();
});
