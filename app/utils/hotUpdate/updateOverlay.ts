/*
 * Draws the dialogs of the update as rectangles and texts on one native view, laid out from the
 * size of the window. The buttons are only shapes, so a tap is turned into an answer by its
 * coordinates. The calls follow each other: confirm first, then progress as often as needed, then
 * failure or success. A yes in confirm leaves the view open for the progress screens; putting it
 * off, failure and success close it. Two variables remember whether the view is shown and which
 * progress was drawn last.
 */
import { clamp } from '../../../contract/arithmetic';
import { platform } from '../../../platform/current';
import type { NativeView, Shape } from '../../../platform/platform';
import type { HotUpdateOffer } from './hotUpdateOffer';

/** What is being done, as the progress screen says it. */
export const updateStatus = {
  download: '正在下载更新包',
  verify: '正在校验安装包',
  install: '正在安装更新',
} as const;
type Status = (typeof updateStatus)[keyof typeof updateStatus];

const statusHints: Record<Status, { hint: string; waiting: string }> = {
  [updateStatus.download]: { hint: '请保持应用开启，下载完成后会自动校验并安装', waiting: '下载中，请稍候…' },
  [updateStatus.verify]: { hint: '正在检查文件完整性，请勿关闭应用', waiting: '校验中，请稍候…' },
  [updateStatus.install]: { hint: '正在应用更新，请勿关闭应用', waiting: '安装中，请稍候…' },
};

export interface UpdateOverlay {
  /** `false` puts the update off. */
  confirm(offer: HotUpdateOffer): Promise<boolean>;
  progress(percent: number, loadedBytes: number, totalBytes: number, status?: Status): void;
  /** `true` wants another try. */
  failure(message: string): Promise<boolean>;
  success(): Promise<void>;
  dispose(): void;
}

const colors = {
  scrim: 'rgba(17, 24, 39, 0.56)',
  card: '#ffffff',
  accent: '#1ba874',
  accentTint: '#e8f7f0',
  danger: '#dc2626',
  dangerTint: '#fef2f2',
  title: '#111827',
  text: '#4b5563',
  faint: '#9ca3af',
  ground: '#f3f6f5',
};

const MARGIN = 24;
const CONTENT_X = 48;
const MAX_CARD_HEIGHT = 430;
const STRIP_HEIGHT = 6;
const CARD_RADIUS = 20;
/**
 * A row 52 high that starts 76 above the lower edge leaves 24 free below it.
 */
const ROW_FROM_BOTTOM = 76;
const ROW_HEIGHT = 52;
/** Fingers may land a little below the buttons. */
const ROW_TAP_HEIGHT = 56;
const LATER_WIDTH = 104;
const BUTTON_GAP = 12;
/**
 * The later button ends at 48 + 104 = 152 and the other one starts at 164. With this slack its
 * taps begin at 160, where those of the later button end.
 */
const TAP_SLACK = 4;
/** Halfway between both buttons. */
const LATER_TAP = { from: 40, to: 160 };
/**
 * As long as the bar is high, so that its rounded ends still have room.
 */
const SHORTEST_BAR = 8;
const EMBLEM_SIZE = 88;

const FADE_IN_MS = 220;
const FADE_OUT_MS = 160;
/**
 * Longer than the fade of 160 ms, which would otherwise be cut off.
 */
const CLOSE_DELAY_MS = 180;

const megabytes = (bytes: number): string => `${(Math.max(0, bytes || 0) / 1_048_576).toFixed(1)} MB`;

/** Dialogs of the update, above every page: drawn by the phone itself, so that no page can be in their way. `null` where it draws none. */
export function createUpdateOverlay(): UpdateOverlay | null {
  const view = platform.native?.createView?.(`app-update-${Date.now()}`);
  if (!view) return null;
  const { windowWidth, windowHeight, screenHeight } = platform.device.systemInfo();
  return drawOn(view, windowWidth || 375, windowHeight || screenHeight || 760);
}

function drawOn(view: NativeView, width: number, height: number): UpdateOverlay {
  // Keeps 48 free above and below on low windows. A height of 760 gives a card of 430 at top 165
  // and a row at 519; a height of 500 gives 404 at top 48.
  const cardHeight = Math.min(MAX_CARD_HEIGHT, height - 96);
  const top = Math.max(48, Math.round((height - cardHeight) / 2));
  const rowTop = top + cardHeight - ROW_FROM_BOTTOM;
  const contentWidth = width - 2 * CONTENT_X;
  const updateX = CONTENT_X + LATER_WIDTH + BUTTON_GAP;
  let isShown = false;
  let lastProgress = '';

  /** Everything is placed inside the card, and measured from its top. */
  const text = (
    value: string,
    y: number,
    size: number,
    color: string,
    more: Partial<Extract<Shape, { kind: 'text' }>> = {},
  ): Shape => ({
    kind: 'text',
    text: value,
    x: CONTENT_X,
    y: top + y,
    width: contentWidth,
    height: Math.round(size * 1.6),
    size,
    color,
    ...more,
  });
  // Takes y from the top of the window, unlike text, so callers add top themselves.
  const rectangle = (x: number, y: number, w: number, h: number, color: string, radius = 0): Shape => ({
    kind: 'rectangle',
    x,
    y,
    width: w,
    height: h,
    color,
    radius,
  });
  const badge = (label: string, color = colors.accent, tint = colors.accentTint): Shape[] => {
    const badgeWidth = label.length * 12 + 24;
    return [
      rectangle(CONTENT_X, top + 30, badgeWidth, 26, tint, 13),
      text(label, 30, 12, color, { width: badgeWidth, height: 26, align: 'center', bold: true }),
    ];
  };
  const emblem = (sign: string, color: string, tint: string): Shape[] => [
    rectangle(width / 2 - EMBLEM_SIZE / 2, top + 222, EMBLEM_SIZE, EMBLEM_SIZE, tint, EMBLEM_SIZE / 2),
    text(sign, 222, 40, color, { height: EMBLEM_SIZE, align: 'center', bold: true }),
  ];
  // Without a width it reaches to the right edge of the content: on a window 375 wide, 163 from x
  // = 164, or 279 from x = 48.
  const button = (label: string, x: number, color: string, ground: string, w = width - CONTENT_X - x): Shape[] => [
    rectangle(x, rowTop, w, ROW_HEIGHT, ground, ROW_HEIGHT / 2),
    text(label, rowTop - top, 16, color, { x, width: w, height: ROW_HEIGHT, align: 'center', bold: true }),
  ];
  const laterButton = (): Shape[] => button('稍后再说', CONTENT_X, colors.text, colors.ground, LATER_WIDTH);

  const showScreen = (shapes: Shape[]): void => {
    view.clear();
    const cardWidth = width - 2 * MARGIN;
    // The order is the stacking: scrim, green card, and a white card 6 lower that leaves a green
    // strip along the top.
    view.draw([
      rectangle(0, 0, width, height, colors.scrim),
      rectangle(MARGIN, top, cardWidth, cardHeight, colors.accent, CARD_RADIUS),
      rectangle(MARGIN, top + STRIP_HEIGHT, cardWidth, cardHeight - STRIP_HEIGHT, colors.card, CARD_RADIUS),
      ...shapes,
    ]);
    if (!isShown) view.show(FADE_IN_MS);
    isShown = true;
  };

  const dispose = (): void => {
    view.onTap(null);
    view.hide(FADE_OUT_MS);
    setTimeout(() => view.close(), CLOSE_DELAY_MS);
  };

  /** Waits for a tap in the row of buttons that `read` makes something of. */
  const tapInRow = <Answer>(read: (x: number) => Answer | undefined): Promise<Answer> =>
    new Promise((resolve) => {
      view.onTap(({ x, y }) => {
        const answer = y >= rowTop && y <= rowTop + ROW_TAP_HEIGHT ? read(x) : undefined;
        // A false is an answer too; only undefined keeps the dialog waiting.
        if (answer === undefined) return;
        // Taken off first, so that a second tap does not answer again.
        view.onTap(null);
        resolve(answer);
      });
    });

  return {
    async confirm({ versionName, releaseNotes, packageSize, isForced }) {
      const buttonX = isForced ? CONTENT_X : updateX;
      // In a card 430 high the box starts at 270 and is 64 high, which leaves 20 to the buttons at
      // 354. The notes get the 120 that are free above it.
      const infoTop = rowTop - top - 84;
      showScreen([
        ...badge('可用更新'),
        text('发现新版本', 68, 24, colors.title, { bold: true }),
        text(`v${versionName}`, 108, 14, colors.accent, { bold: true }),
        text(releaseNotes || '修复已知问题，提升使用体验。', 142, 15, colors.text, {
          height: infoTop - 142 - 8,
          wraps: true,
        }),
        rectangle(CONTENT_X, top + infoTop, contentWidth, 64, colors.ground, 14),
        text('安全校验  ·  安装后自动重启', infoTop + 10, 13, colors.text, { x: CONTENT_X + 16 }),
        text(`更新包 ${megabytes(packageSize)}`, infoTop + 33, 13, colors.faint, { x: CONTENT_X + 16 }),
        ...(isForced ? [] : laterButton()),
        ...button('立即更新', buttonX, colors.card, colors.accent),
      ]);
      const accepted = await tapInRow((x) => {
        if (!isForced && x >= LATER_TAP.from && x <= LATER_TAP.to) return false;
        return x >= buttonX - TAP_SLACK && x <= width - CONTENT_X + TAP_SLACK ? true : undefined;
      });
      // After a yes the view stays, because progress draws its first screen on it.
      if (!accepted) dispose();
      return accepted;
    },

    progress(percent, loadedBytes, totalBytes, status = updateStatus.download) {
      const shown = clamp(Math.round(percent) || 0, 0, 100);
      const progress = `${shown} ${status}`;
      // Bytes alone bring no new drawing: 39.8 and 40.2 percent are both 40, and the second report
      // is dropped.
      if (progress === lastProgress) return;
      const { hint, waiting } = statusHints[status];
      // With 279 of content width 40% is 111.6 long; 1% would be 2.79 and is drawn as 8.
      const barWidth = shown > 0 ? Math.max(SHORTEST_BAR, (contentWidth * shown) / 100) : 0;
      const shapes = [
        ...badge('正在更新'),
        text(`${shown}%`, 76, 52, colors.title, { bold: true }),
        text(status, 168, 17, colors.title, { bold: true }),
        text(hint, 200, 13, colors.faint),
        rectangle(CONTENT_X, top + 248, contentWidth, 8, colors.ground, 4),
        rectangle(CONTENT_X, top + 248, barWidth, 8, colors.accent, 4),
        text(`${megabytes(loadedBytes)} / ${megabytes(totalBytes)}`, 266, 13, colors.faint, { align: 'right' }),
        ...button(waiting, CONTENT_X, colors.faint, colors.ground),
      ];
      // Only the first one draws the scrim, which would grow darker each time.
      if (lastProgress) {
        // Covers the old texts and the bar in white, but stops 20 above the lower edge so that the
        // round corners stay as they are.
        const wiped = rectangle(CONTENT_X, top + 24, contentWidth, cardHeight - 24 - CARD_RADIUS, colors.card);
        view.draw([wiped, ...shapes]);
      } else {
        showScreen(shapes);
      }
      lastProgress = progress;
    },

    async failure(message) {
      showScreen([
        ...badge('更新中断', colors.danger, colors.dangerTint),
        text('没能完成更新', 68, 24, colors.title, { bold: true }),
        text(message || '请检查网络后重试，当前版本仍可正常使用。', 120, 15, colors.text, { height: 80, wraps: true }),
        ...emblem('!', colors.danger, colors.dangerTint),
        ...laterButton(),
        ...button('重新尝试', updateX, colors.card, colors.accent),
      ]);
      // Every tap in the row answers here: left of 160 gives up, from 160 on tries again.
      const retries = await tapInRow((x) => x >= LATER_TAP.to);
      dispose();
      return retries;
    },

    async success() {
      showScreen([
        ...badge('已完成'),
        text('更新安装成功', 68, 24, colors.title, { bold: true }),
        text('新版本已就绪，重启后即可使用。', 120, 15, colors.text, { height: 80, wraps: true }),
        ...emblem('✓', colors.accent, colors.accentTint),
        ...button('立即重启', CONTENT_X, colors.card, colors.accent),
      ]);
      // The whole row counts, as there is just one button.
      await tapInRow(() => true);
      dispose();
    },

    dispose,
  };
}
