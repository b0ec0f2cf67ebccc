import { platform } from '../../../../platform/current';

export const videoPlaybackRates = [0.75, 0.8, 1, 1.25, 1.5, 2];

/** Where a player can go for this position; `null` for one that is none. */
export function toMediaSeekSeconds(value: number, whole: boolean): number | null {
  if (!Number.isFinite(value)) return null;
  return Math.max(0, whole ? Math.floor(value) : value);
}

/** A seek that the player has not confirmed yet. Until it has, what it reports may still be the place it is leaving. */
export interface PendingSeek {
  position: number;
  issuedAt: number;
}

/** How far beyond its target a seek may be reported, in seconds: `least` at once, later what has been played since and `slack`. */
interface SeekWindow {
  least: number;
  slack: number;
}

const EARLY_S = 0.1;
const SEEK_LIMIT_MS = 3000;

export function hasLanded(
  { position, issuedAt }: PendingSeek,
  time: number,
  rate: number,
  { least, slack }: SeekWindow,
): boolean {
  const played = (Math.max(0, Date.now() - issuedAt) / 1000) * rate;
  return time >= position - EARLY_S && time <= position + Math.max(least, played + slack);
}

/** Stops a playback whose seek has taken too long, and says so. */
export function giveUpLateSeek({ issuedAt }: PendingSeek, pause: () => void): void {
  if (Date.now() - issuedAt <= SEEK_LIMIT_MS) return;
  pause();
  platform.ui.toast({ title: '播放定位失败，请重试播放' });
}
