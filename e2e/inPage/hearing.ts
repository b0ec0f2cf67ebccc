import { blobOf } from '../../platform/browser/fileStore';

/** What is to be heard in a sound: its length, its loudness from 0 to 1 and its pitch. */
export async function listenTo(path: string): Promise<{ seconds: number; loudness: number; hertz: number }> {
  const file = await (await blobOf(path)).arrayBuffer();
  const sound = await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(file);
  const samples = sound.getChannelData(0);
  const energy = samples.reduce((sum, sample) => sum + sample * sample, 0);
  const upwards = [...samples.keys()].filter((at) => samples[at]! >= 0 && (samples[at - 1] ?? 0) < 0);
  // The usual wave: a gap in the take makes some of them longer.
  const waves = upwards.slice(1).map((at, index) => at - upwards[index]!);
  const wave = waves.sort((a, b) => a - b)[Math.floor(waves.length / 2)] ?? Infinity;
  return {
    seconds: sound.duration,
    loudness: Math.sqrt(energy / samples.length),
    hertz: sound.sampleRate / wave,
  };
}
