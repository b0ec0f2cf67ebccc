/*
 * Drives the browser's audio objects through text commands and reports their events as JSON to one
 * callback for all players. Each player is stored under its id together with a generation and a
 * failure mark, which the event listeners read. Setting a source raises the generation and lifts
 * the mark. Commands for an id that is unknown or destroyed do nothing.
 */
import { audioEvents } from '../../audioEvents';
import { createAudio } from '../../browser/audio';
import type { AudioContext } from '../../platform';

interface Player {
  audio: AudioContext;
  /** Counts the sources. Every event says which one it is about. */
  generation: number;
  /** Silent until the next source. */
  failed: boolean;
}

/**
 * Values arrive as text, so numbers are converted here, and only the exact word "true" turns the
 * loop on.
 */
const commands: Record<string, (audio: AudioContext, value: string) => void> = {
  play: (audio) => audio.play(),
  pause: (audio) => audio.pause(),
  stop: (audio) => audio.stop(),
  seek: (audio, value) => audio.seek(Number(value)),
  src: (audio, value) => (audio.src = value),
  volume: (audio, value) => (audio.volume = Number(value)),
  rate: (audio, value) => (audio.playbackRate = Number(value)),
  startTime: (audio, value) => (audio.startTime = Number(value)),
  loop: (audio, value) => (audio.loop = value === 'true'),
};

const CONNECTION_LOST = { errCode: -1005, errMsg: 'NSURLErrorDomain:-1005' };

/** The app's own player, over the browser's. Sounds from the network break off at the second `breakAt`. */
export function createAudioPlayer(breakAt: number) {
  const players = new Map<string, Player>();
  // Until a callback is registered, events are dropped. Registering another replaces the first.
  let tell: (event: string) => void = () => {};
  let created = 0;

  return {
    onVarnAudioEventByJs: (callback: typeof tell) => void (tell = callback),

    createVarnAudioByJs(): string {
      created += 1;
      const playerId = String(created);
      const audio = createAudio();
      const player: Player = { audio, generation: 0, failed: false };
      players.set(playerId, player);

      const say = (event: string, payload: object = {}): void => {
        const { generation } = player;
        const { currentTime, duration, buffered, paused } = audio;
        // The payload is spread last, so its fields win over the ones read from the audio.
        tell(JSON.stringify({ playerId, generation, event, currentTime, duration, buffered, paused, ...payload }));
      };
      for (const event of audioEvents) {
        audio.on(event, (payload) => {
          if (player.failed) return;
          // Checked at each event, so the break comes with the first one at or after that second:
          // with `breakAt` 5, an event at 4.9 passes and one at 5.1 breaks. Sources that do not
          // start with "http" play on.
          const isBroken = audio.src.startsWith('http') && audio.currentTime >= breakAt;
          // The mark is set before `pause` is called, so the pause event that this causes is not
          // reported after the error.
          player.failed = isBroken || event === 'error';
          if (isBroken) {
            audio.pause();
            say('error', CONNECTION_LOST);
          } else {
            say(event === 'timeupdate' ? 'timeUpdate' : event, payload ?? {});
          }
        });
      }
      return playerId;
    },

    commandVarnAudioByJs(playerId: string, action: string, value: string): void {
      const player = players.get(playerId);
      if (!player) return;
      // This happens before the source is set, so events that the new source causes already carry
      // its number. The first source has generation 1.
      if (action === 'src') Object.assign(player, { generation: player.generation + 1, failed: false });
      commands[action]?.(player.audio, value);
    },

    destroyVarnAudioByJs(playerId: string): void {
      players.get(playerId)?.audio.destroy();
      players.delete(playerId);
    },
  };
}
