/*
 * Reads the stored follow-reading settings and translates them into what a player needs: which
 * lines to show, and how fast and how often to play. Stored values and defaults pass through the
 * same translation, playerSettingOf, so both follow the same rules. What comes from storage can be
 * partial; the two default functions give complete values.
 */
import type { FollowFontSize, FollowSetting } from '../../../contract/listening';
import { platform } from '../../../platform/current';
import { type FieldsOf, isGiven, isRecord, parsed } from '../records/fields';
import { safeGetStorage } from '../storage/safeStorage';

export const FOLLOW_SETTING_KEY = 'follow_setting';

export const followFontSizes = [
  { value: 'small', label: '小', scale: 0.875 },
  { value: 'standard', label: '标准', scale: 1 },
  { value: 'large', label: '大', scale: 1.2 },
  { value: 'extra_large', label: '特大', scale: 1.4 },
] as const satisfies readonly { value: FollowFontSize; label: string; scale: number }[];

/**
 * The fallback is taken by position, so "standard" must stay second in the list.
 */
const fontSizeOf = (value: unknown) => followFontSizes.find((size) => size.value === value) ?? followFontSizes[1];

export const normalizeFollowFontSize = (value: unknown): FollowFontSize => fontSizeOf(value).value;

const followFontScale = (value: unknown): number => fontSizeOf(value).scale;

/**
 * A new object at each call. The defaults of the display and the pacing are derived from it, so a
 * change here changes those too.
 */
export const defaultFollowSetting = (): FollowSetting => ({
  speed: 1,
  play_count: 1,
  interval: 0,
  show_jp: true,
  show_cn: true,
  show_furigana: true,
  show_romaji: false,
  show_pos_colors: false,
  font_size: 'standard',
  auto_next: true,
  countdown: 0,
  speech_engine: '标准引擎',
  dialect_recog: true,
  pron_score: true,
  denoise: true,
});

export type SettingFields = FieldsOf<FollowSetting>;

/** A record of settings under this key; nothing where there is none, or none that can be read. */
export function readStoredSetting(key = FOLLOW_SETTING_KEY): SettingFields | undefined {
  // A stored value that parses to something other than a record, such as a bare number, counts as
  // no settings.
  const stored = parsed(safeGetStorage(platform.storage, key));
  return isRecord(stored) ? stored : undefined;
}

/** What the lines of a player show. */
export interface LineDisplay {
  showJp: boolean;
  showCn: boolean;
  showFuri: boolean;
  showRoma: boolean;
  showPosColors: boolean;
  subtitleFontScale: number;
}

/**
 * The cast relies on the defaults giving every line switch; a switch missing there would be
 * missing here at run time.
 */
export const defaultLineDisplay = (): LineDisplay => playerSettingOf(defaultFollowSetting()).display as LineDisplay;

/**
 * True for the defaults, since romaji is off in them. The colours for parts of speech do not count
 * as a line.
 */
export const hidesAnyLine = ({ showJp, showCn, showFuri, showRoma }: LineDisplay): boolean =>
  !(showJp && showCn && showFuri && showRoma);

interface Pacing {
  speed: number;
  playCount: number;
  /** Seconds. */
  interval: number;
}

/**
 * The cast needs a speed and a play count other than 0 in the defaults, because playerSettingOf
 * leaves out a 0 for these two.
 */
export const defaultPacing = (): Pacing => playerSettingOf(defaultFollowSetting()).pacing as Pacing;

/**
 * Player names on the left, stored names on the right. A switch added here is picked up by
 * playerSettingOf without further change.
 */
const lineSwitches = {
  showJp: 'show_jp',
  showCn: 'show_cn',
  showFuri: 'show_furigana',
  showRoma: 'show_romaji',
} as const satisfies Partial<Record<keyof LineDisplay, keyof FollowSetting>>;

interface PlayerSetting {
  display: Partial<LineDisplay>;
  pacing: Partial<Pacing>;
}

/**
 * Line switches and pacing values that the settings lack are left out, so laying the result over a
 * player keeps its own. The colours and the font scale are set each time, to false and 1 when
 * missing. A play count of 2.9 becomes 2 and -3 becomes 1, while a speed that is no number becomes
 * 1.
 */
function playerSettingOf(setting: SettingFields): PlayerSetting {
  const { speed, play_count, interval, show_pos_colors, font_size } = setting;
  // The test is for presence, not truth, so a stored false still switches a line off.
  const switches = Object.entries(lineSwitches).filter(([, field]) => isGiven(setting[field]));
  return {
    display: {
      ...Object.fromEntries(switches.map(([name, field]) => [name, Boolean(setting[field])])),
      showPosColors: Boolean(show_pos_colors),
      subtitleFontScale: followFontScale(font_size),
    },
    pacing: {
      ...(Boolean(speed) && { speed: Number(speed) || 1 }),
      ...(Boolean(play_count) && { playCount: Math.max(1, Math.trunc(Number(play_count)) || 1) }),
      ...(isGiven(interval) && { interval: Number(interval) || 0 }),
    },
  };
}

/** What the stored settings ask of a player, to be laid over what it has at every show: whatever they do not say stays as it is. */
export function readPlayerSetting(): PlayerSetting {
  // With nothing stored, only the colours are switched off, and the player keeps its lines, font
  // scale and pacing.
  const stored = readStoredSetting();
  return stored ? playerSettingOf(stored) : { display: { showPosColors: false }, pacing: {} };
}
