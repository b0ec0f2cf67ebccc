/*
 * Lowers players to a common ceiling and remembers their former volumes for the function it
 * returns.
 */
import type { AudioContext } from '../../../platform/platform';
import { quietly } from '../audio/quietly';

type Player = Pick<AudioContext, 'volume'>;

const DEFAULT_CEILING = 0.7;

const clamp = (value: number, low: number): number => Math.min(1, Math.max(low, value));

/** Turns sounds down while the learner speaks. Answers the way back, which works once. */
export function duckPlaybackVolume(
  players: Player | null | undefined | readonly (Player | null | undefined)[],
  ceiling = DEFAULT_CEILING,
): () => void {
  // A ceiling of 0 or NaN becomes 0.7, and 0.05 is raised to 0.1.
  const highest = clamp(ceiling || DEFAULT_CEILING, 0.1);
  const formerVolumes = new Map<Player, number>();
  for (const player of [players].flat()) {
    // A second entry would store the lowered volume as the former one.
    if (!player || formerVolumes.has(player)) continue;
    quietly(() => {
      const volume = Number.isFinite(player.volume) ? clamp(player.volume, 0) : 1;
      player.volume = Math.min(volume, highest);
      formerVolumes.set(player, volume);
    });
  }
  return () => {
    formerVolumes.forEach((volume, player) => quietly(() => (player.volume = volume)));
    // Emptied so that a later call cannot undo newer volumes.
    formerVolumes.clear();
  };
}
