/** Seconds of sound in a file, counted from its packets: browsers write no true length into the head. 0 when it only begins like one. */
export async function soundLength(file: string): Promise<number> {
  // Loaded with the first recording: the server starts without it.
  const { Input, FilePathSource, MP3, MP4, OGG, WAVE, WEBM } = await import('mediabunny');
  const input = new Input({ source: new FilePathSource(file), formats: [MP3, MP4, OGG, WAVE, WEBM] });
  try {
    const [track, ...others] = await input.getTracks();
    return track?.isAudioTrack() && others.length === 0 ? await track.computeDuration() : 0;
  } catch {
    return 0;
  } finally {
    input.dispose();
  }
}
