/*
 * Tries the tracks depth-first in the order given and returns the first choice that has enough
 * tracks and a total within both bounds, so a track is passed over only when no drill can be
 * completed with it.
 */
import { sum } from '../../../contract/arithmetic';
import { listeningDrill } from '../../../contract/exam/listeningDrill';

const { fewestTracks, shortestMs, longestMs } = listeningDrill;

/** The earliest of the tracks that make a drill together; `null` when no choice of them does. */
export function fillListeningDrill<Track>(
  tracks: readonly Track[],
  lengthOf: (track: Track) => number,
): Track[] | null {
  const lengths = tracks.map(lengthOf);
  const extend = (taken: Track[], totalMs: number, from: number): Track[] | null => {
    if (totalMs >= shortestMs && taken.length >= fewestTracks) return taken;
    let restMs = sum(lengths.slice(from));
    // `restMs` is the length of all tracks from `at` on. Once even these cannot reach the shortest
    // drill, the search turns back.
    for (let at = from; at < tracks.length && totalMs + restMs >= shortestMs; restMs -= lengths[at++]!) {
      const longer = totalMs + lengths[at]!;
      const found = longer <= longestMs && extend([...taken, tracks[at]!], longer, at + 1);
      if (found) return found;
    }
    return null;
  };
  return extend([], 0, 0);
}
