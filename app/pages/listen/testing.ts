import type { FollowSetting, ListenMaterial } from '../../../contract/listening';
import { newApp, type TestApp } from '../../testing/openApp';
import { letSoundsRun } from '../../testing/runningSounds';

/** Of every clip and take. */
export const CLIP_S = 2;

/** A phone whose sounds play as time passes. Files with one of `broken` in their address cannot be loaded. */
export async function listeningPhone(setting?: Partial<FollowSetting>) {
  const app = await newApp();
  const { catalogue } = app.server.house.listen;
  const materials = [...catalogue.all('media'), ...catalogue.all('article')];
  const broken: string[] = [];
  const heard = letSoundsRun(app.phone, (src) => {
    if (broken.some((part) => src.includes(part))) return 0;
    const whole = materials.find(({ sound }) => sound && src.endsWith(sound));
    return whole ? whole.duration_ms / 1000 : CLIP_S;
  });
  const removed: string[] = [];
  app.phone.platform.files.remove = async (path) => void removed.push(path);
  if (setting) app.storage.set('follow_setting', JSON.stringify(setting));
  return { app, heard, broken, removed, titled: (title: string) => materials.find((one) => one.title === title)! };
}

const VIDEO_TITLE = '駅から私の家まで';

/** A listening phone with the video page or the A/B page open, and its media loaded. `prepare` runs before the page opens. */
export async function watching(
  page: 'video' | 'loop',
  {
    title = VIDEO_TITLE,
    system,
    prepare,
  }: { title?: string; system?: 'Android' | 'iOS'; prepare?(app: TestApp, media: ListenMaterial): unknown } = {},
) {
  const phone = await listeningPhone();
  const { app } = phone;
  const media = phone.titled(title);
  if (system) {
    app.phone.systemInfo.platform = system.toLowerCase();
    app.phone.platform.native = { os: system, windowStyle: () => ({}) };
  }
  await prepare?.(app, media);
  const address = `/pages/listen/${page}?id=${media.id}`;
  await app.open(address);
  await app.pass({ ms: 100 });
  return {
    ...phone,
    media,
    address,
    /** In seconds. */
    times: media.lines.map(({ start_ms, end_ms }) => ({ start: start_ms / 1000, end: end_ms / 1000 })),
    video: () => app.phone.videos.at(-1)!,
  };
}

/** Taps a record button, and the microphone opens. */
export async function beginTake(app: TestApp, button: string): Promise<void> {
  await app.tap(button);
  app.phone.recorder.fire('start');
  await app.settle();
}

/** Taps a button that stops the take, and the recorder hands over its file. */
export async function endTake(app: TestApp, button: string, tempFilePath: string, durationMs = 2400): Promise<void> {
  await app.tap(button);
  app.phone.recorder.fire('stop', { tempFilePath, durationMs });
  await app.settle();
}

/** A finger that goes down at the first point, passes the others, and lifts at the last. The element is 100 px wide. */
export async function drag(app: TestApp, selector: string, ...points: [x: number, y: number][]): Promise<void> {
  const element = app.root().querySelector<HTMLElement>(selector)!;
  element.getBoundingClientRect = () => new DOMRect(0, 0, 100, 44);
  const send = (type: string, [clientX, clientY]: [number, number]) =>
    element.dispatchEvent(
      new PointerEvent(type, { clientX, clientY, buttons: 1, pointerType: 'touch', bubbles: true }),
    );
  send('pointerdown', points[0]!);
  for (const point of points.slice(1)) send('pointermove', point);
  send('pointerup', points.at(-1)!);
  await app.settle();
}
