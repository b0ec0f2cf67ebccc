/*
 * Replaces the platform's `createAudio`, once for each platform, so that sounds on iOS are made by
 * `createResilientAudio`. That one gets a way to make a player for a source, either the native one
 * or the phone's own. `native` is read at each call, so the choice follows what the platform says
 * then.
 */
import type { Platform } from '../../../platform/platform';
import type { AudioFailureRecord } from './audioFailure';
import { createNativeAudio } from './nativeAudio';
import { isRecoverableAudioUrl } from './recoverableUrl';
import { createResilientAudio } from './resilientAudio';
import { type VarnAudioBridge, varnAudioBridge, type VarnAudioPlugin } from './varnAudioBridge';

const handled = new WeakSet<Platform>();

/** From here on every sound on iOS recovers from a broken stream. Other phones keep the sounds they have. */
export function installResilientAudio(platform: Platform, recordFailure: (failure: AudioFailureRecord) => void): void {
  if (handled.has(platform)) return;
  handled.add(platform);
  const { media, http, files, events } = platform;
  // Taken before the replacement below; looked up later, it would be the new function calling
  // itself.
  const createOwnAudio = media.createAudio.bind(media);
  let bridge: VarnAudioBridge | undefined;

  media.createAudio = () => {
    const { native } = platform;
    if (native?.os !== 'iOS') return createOwnAudio();
    return createResilientAudio({
      createAudio(source, isLocalCopy) {
        // A local copy skips the check, which a path such as `/tmp/word.mp3` would fail.
        if (!isLocalCopy && !isRecoverableAudioUrl(source)) return createOwnAudio();
        // Made at the first need, then shared by the later players.
        bridge ??= varnAudioBridge(native.plugin?.('varnAudioPlayer') as VarnAudioPlugin);
        return createNativeAudio(bridge, (path) => native.resolvePath?.(path) || path);
      },
      http,
      events,
      removeFile: (path) => void files.remove(path).catch(() => {}),
      recordFailure,
    });
  };
}
