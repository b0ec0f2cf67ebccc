/*
 * Turns the plugin's single stream of text events into a separate listener for each player.
 * Creating a player stores its listener under the id that the plugin answers; each incoming text
 * is parsed, checked and passed to the listener of the id it names. Commands go straight through,
 * and destroying a player removes its route.
 */
import { audioEvents } from '../../../platform/audioEvents';
import type { AudioEvents } from '../../../platform/platform';
import { isRecord, parsed } from '../records/fields';

/** The app's own player for iOS. Texts only: numbers in decimal, events as JSON. */
export interface VarnAudioPlugin {
  /** One callback for the events of all players. */
  onVarnAudioEventByJs(callback: (event: string) => void): void;
  createVarnAudioByJs(): string;
  commandVarnAudioByJs(playerId: string, action: string, value: string): void;
  destroyVarnAudioByJs(playerId: string): void;
}

export type VarnAudioAction = 'play' | 'pause' | 'stop' | 'seek' | 'src' | 'volume' | 'rate' | 'startTime' | 'loop';

export interface NativeAudioEvent {
  event: keyof AudioEvents;
  /** How many sources the player had been given when it said this. */
  generation: number;
  currentTime?: number;
  duration?: number;
  buffered?: number;
  paused?: boolean;
  errCode: number;
  errMsg: string;
}

export interface VarnAudioBridge {
  /** Answers the new player's id. */
  createVarnAudio(onEvent: (event: NativeAudioEvent) => void): string;
  commandVarnAudio(playerId: string, action: VarnAudioAction, value: string): void;
  destroyVarnAudio(playerId: string): void;
}

/** Hands each player's events to the one who made it. */
export function varnAudioBridge(plugin: VarnAudioPlugin): VarnAudioBridge {
  const routes = new Map<string, (event: NativeAudioEvent) => void>();
  plugin.onVarnAudioEventByJs((text) => {
    const told = readEvent(text);
    // Unreadable events and those of players without a route are dropped silently.
    if (told) routes.get(told.playerId)?.(told.event);
  });
  return {
    createVarnAudio(onEvent) {
      const playerId = plugin.createVarnAudioByJs();
      routes.set(playerId, onEvent);
      return playerId;
    },
    commandVarnAudio: (playerId, action, value) => plugin.commandVarnAudioByJs(playerId, action, value),
    destroyVarnAudio(playerId) {
      // The route goes first, so that nothing the plugin says during or after the destruction
      // reaches the listener.
      routes.delete(playerId);
      plugin.destroyVarnAudioByJs(playerId);
    },
  };
}

function readEvent(text: string): { playerId: string; event: NativeAudioEvent } | null {
  const told = parsed(text);
  if (!isRecord(told)) return null;
  const { playerId, generation, paused, errCode, errMsg } = told;
  // Letter case is ignored: `CanPlay` is compared as `canplay`.
  const name = String(told['event']).toLowerCase();
  const event = audioEvents.find((known) => known === name);
  // Without an id, a generation or a known event name the text is useless. The other fields are
  // optional and fall back to `undefined`, 0 or an empty text.
  if (typeof playerId !== 'string' || typeof generation !== 'number' || !event) return null;
  return {
    playerId,
    event: {
      event,
      generation,
      currentTime: seconds(told['currentTime']),
      duration: seconds(told['duration']),
      buffered: seconds(told['buffered']),
      paused: typeof paused === 'boolean' ? paused : undefined,
      errCode: typeof errCode === 'number' ? errCode : 0,
      errMsg: typeof errMsg === 'string' ? errMsg : '',
    },
  };
}

/**
 * Keeps 0 but turns -1, NaN, Infinity and numbers sent as text into `undefined`, so that a
 * listener can tell an unknown time from the beginning.
 */
const seconds = (value: unknown): number | undefined =>
  typeof value === 'number' && value >= 0 && Number.isFinite(value) ? value : undefined;
