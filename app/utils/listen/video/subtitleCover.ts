import { reactive } from 'vue';
import { platform } from '../../../../platform/current';
import type { Rect } from '../../../../platform/view/measure';
import { haptics } from '../../haptics';
import { safeGetStorage, safeSetStorage } from '../../storage/safeStorage';

const POSITION_KEY = 'listen_subtitle_cover_position';

/** `lead`: the share of the uncovered height that lies above the band. */
const subtitleCoverPositions = [
  { key: 'top', choice: '上部遮挡', lead: 0 },
  { key: 'middle', choice: '中部遮挡', lead: 0.5 },
  { key: 'bottom', choice: '底部遮挡', lead: 1 },
] as const;

const BAND_PX = 64;
/** Of the height of a minimised video. */
const MINIMISED_SHARE = 0.32;
const USUAL = { marginsPx: 32, heightPx: 200 };

interface CoverHost {
  measureVideo(): Promise<Rect | null | undefined>;
  /** The video is not where, or not as large as, it will be in the page. */
  isUnsettled(): boolean;
}

/** A band over the subtitles that are burnt into a picture. Its position is kept for the phone; it is off whenever a page opens. */
export class SubtitleCover {
  readonly state = reactive({
    enabled: false,
    position:
      subtitleCoverPositions.find(({ key }) => key === safeGetStorage(platform.storage, POSITION_KEY)) ??
      subtitleCoverPositions[2],
    width: Math.max(1, platform.device.systemInfo().windowWidth - USUAL.marginsPx),
    height: USUAL.heightPx,
  });

  constructor(private readonly host: CoverHost) {}

  bandStyle(isMinimised: boolean): Record<'left' | 'top' | 'width' | 'height', string> {
    const { enabled, position, width, height } = this.state;
    const band = Math.min(BAND_PX, height * (isMinimised ? MINIMISED_SHARE : 1));
    const px = (size: number): string => `${enabled ? size : 0}px`;
    return { left: '0px', top: px((height - band) * position.lead), width: px(width), height: px(band) };
  }

  /** What the action sheet is opened with. */
  chooser() {
    const { enabled, position } = this.state;
    const itemList = [...subtitleCoverPositions.map(({ choice }) => choice), '关闭遮挡'];
    return {
      itemList,
      selectedIndex: itemList.indexOf(enabled ? position.choice : '关闭遮挡'),
      preferNative: true,
      success: ({ tapIndex }: { tapIndex: number }) => this.#choose(tapIndex),
    };
  }

  async refreshBounds(): Promise<void> {
    if (this.host.isUnsettled()) return;
    const box = await this.host.measureVideo();
    if (!box || box.width <= 0 || box.height <= 0 || this.host.isUnsettled()) return;
    Object.assign(this.state, { width: box.width, height: box.height });
  }

  /** Choosing the position that is covered uncovers it. */
  #choose(index: number): void {
    const { state } = this;
    const position = subtitleCoverPositions[index];
    state.enabled = position !== undefined && !(state.enabled && state.position.key === position.key);
    if (!position) return;
    haptics.light();
    void this.refreshBounds();
    state.position = position;
    safeSetStorage(platform.storage, POSITION_KEY, position.key);
  }
}
