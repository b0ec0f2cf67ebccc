/** Sounds that end a beat: vowels (capital when whispered), ん and the pause of っ. */
const BEAT_END = /^([aiueoAIUEO]|N|cl)$/;

export function endsBeat(sound: string): boolean {
  return BEAT_END.test(sound);
}

/** The sounds in the labels that Open JTalk made for a text. */
export function readSounds(labels: string[]): string[] {
  return labels
    .flatMap((label) => /-([A-Za-z]+)\+/.exec(label)?.[1] ?? [])
    .filter((sound) => !/^(sil|pau)$/.test(sound));
}

/**
 * Labels for one word with the given accent: the synthesiser takes no accent from outside, but its engine follows these
 * fields. A tells where a sound lies before or after the fall, E, F and G the beats and accent of the phrases around, H to K
 * the size of the whole. The voice learned from whole sentences and speaks best when more seems to follow, so that is
 * what the labels say.
 */
export function wordLabels(sounds: string[], accent: number): string[] {
  const beats = sounds.filter(endsBeat).length;
  // A word without a fall is labelled as if it fell after its last beat.
  const fall = accent === 0 || accent > beats ? beats : accent;
  const phrase = `${beats}_${fall}`;
  const phrases = 3;
  const breath = beats + 9;
  const total = '4+12-50';
  const around = ['xx', 'xx', 'sil', ...sounds, 'sil', 'xx', 'xx'];
  let beat = 1;
  return around.slice(2, -2).map((sound, index) => {
    const [a, b, , d, e] = around.slice(index, index + 5);
    const place = `${a}^${b}-${sound}+${d}=${e}`;
    if (sound === 'sil') {
      const empty = `${place}/A:xx+xx+xx/B:xx-xx_xx/C:xx_xx+xx/D:xx+xx_xx`;
      const middle = 'F:xx_xx#xx_xx@xx_xx|xx_xx';
      const within = 'I:xx-xx@xx+xx&xx-xx|xx+xx';
      const size = `${phrases}_${breath}`;
      return index === 0
        ? `${empty}/E:xx_xx!xx_xx-xx/${middle}/G:${phrase}%0_xx_xx/H:xx_xx/${within}/J:${size}/K:${total}`
        : `${empty}/E:${phrase}!0_xx-xx/${middle}/G:xx_xx%xx_xx_xx/H:${size}/${within}/J:xx_xx/K:${total}`;
    }
    const label =
      `${place}/A:${beat - fall}+${beat}+${beats - beat + 1}/B:xx-xx_xx/C:02_xx+xx/D:xx+xx_xx/E:xx_xx!xx_xx-xx` +
      `/F:${phrase}#0_xx@1_${phrases}|1_${breath}/G:4_4%0_xx_1/H:xx_xx` +
      `/I:${phrases}-${breath}@1+1&1-${phrases}|1+${breath}/J:xx_xx/K:${total}`;
    if (endsBeat(sound)) beat += 1;
    return label;
  });
}
