import { INK, PAPER, placed } from '../../icons/pictures/coverKit';
import { disc, line, rect, shape } from '../../icons/pictures/shapes';
import { lettering } from '../../icons/render';
import type { Block, Complain, SourceLine } from '../notation';
import { props } from './props';
import { sets } from './sets';

/** The drawings of one video, as SVG shapes. */
export interface Film {
  width: number;
  height: number;
  /** For each line: in the silence around it, and while it is said, with the mouth open and shut. */
  lines: { waiting: string; open: string; shut: string }[];
  cover: string;
}

interface Layout {
  floor: number;
  prop: { x: number; y: number };
  captionY: number;
  /** Where the faces of the cast are. */
  people: { x: number; y: number }[];
}

/** Of films and covers. */
const SIZE = { width: 640, height: 360 } as const;

/** `sink` moves all that matters down, where no subtitles stand. */
const layoutWith = (sink: number): Layout => ({
  floor: 244 + sink,
  prop: { x: 320, y: 158 + sink },
  captionY: 12 + sink,
  people: [90, 550].map((x) => ({ x, y: 150 + sink })),
});

/**
 * The players' subtitle cover hides 64 px of a box that is 225 px high on the widest phone. That is the outer 100 of a film's 360 rows, so
 * a subtitle keeps within the lower 84.
 */
const SUBTITLE = { top: 280, height: 72, size: 24, charactersInRow: 24 } as const;

/** Many characters have a Chinese and a Japanese form. */
const japanese: typeof lettering = (...words) => lettering(...words).replace('CJK SC', 'CJK JP');

const looks: Readonly<Record<string, { coat: string; hair: string; isLong: boolean }>> = {
  woman: { coat: '#f2708b', hair: '#7a4d3a', isLong: true },
  man: { coat: '#3f8fd2', hair: '#3c3340', isLong: false },
  narrator: { coat: '#8b7be0', hair: '#3c3340', isLong: true },
};

type Mouth = 'waiting' | 'open' | 'shut';

function person(role: string, speaker: string, mouth: Mouth): string {
  const { coat, hair, isLong } = looks[speaker] ?? looks['narrator']!;
  const isSpeaking = mouth !== 'waiting';
  const waves = line('M54 -14Q62 0 54 14M-54 -14Q-62 0 -54 14', '#ffb83f', 5);
  return [
    isSpeaking ? `<circle r="48" fill="#fff" opacity=".7"/>${waves}` : '',
    isLong ? rect(-38, -34, 76, 86, hair, 34) : '',
    shape('M-48 104C-48 56 -26 38 0 38S48 56 48 104Z', coat) + shape('M-13 38L0 62L13 38Z', '#fff'),
    disc(0, 0, 33, '#ffdcbd'),
    shape('M-34 2C-40 -48 40 -48 34 2C26 -9 11 -13 2 -20C-9 -9 -24 -9 -34 2Z', hair),
    disc(-11, 4, 3.2, INK) + disc(11, 4, 3.2, INK),
    mouth === 'open' ? '<ellipse cy="19" rx="7" ry="6.5" fill="#b8483f"/>' : line('M-7 17Q0 23 7 17', '#c9705a', 3),
    rect(-44, 88, 88, 28, isSpeaking ? '#058257' : PAPER, 14),
    japanese(role, 0, 108, 17, isSpeaking ? '#fff' : INK),
  ].join('');
}

function caption(text: string, { captionY }: Layout): string {
  const { width } = SIZE;
  const room = text.length * 22 + 32;
  return rect((width - room) / 2, captionY, room, 36, '#fff', 18) + japanese(text, width / 2, captionY + 26, 22, INK);
}

/** A line that is too long for one row breaks after the comma nearest to its middle. */
function rowsOf(text: string): string[] {
  if (text.length <= SUBTITLE.charactersInRow) return [text];
  const middle = Math.ceil(text.length / 2);
  const [cut = middle] = [...text.matchAll(/[、。]/g)]
    .map(({ index }) => index + 1)
    .filter((at) => Math.max(at, text.length - at) <= SUBTITLE.charactersInRow)
    .sort((one, other) => Math.abs(one - middle) - Math.abs(other - middle));
  return [text.slice(0, cut), text.slice(cut)];
}

function subtitle(text: string): string {
  const { width } = SIZE;
  const { size } = SUBTITLE;
  const rows = rowsOf(text);
  const [wideness, height] = [Math.max(...rows.map((row) => row.length)) * size + 28, rows.length * (size + 6) + 12];
  const top = SUBTITLE.top + (SUBTITLE.height - height) / 2;
  const words = rows.map((row, at) => japanese(row, width / 2, top + (at + 1) * (size + 6), size, '#fff'));
  return rect((width - wideness) / 2, top, wideness, height, '#172033', 10) + words.join('');
}

/** A shot is written "set prop caption"; the caption may be left out. */
function scenery({ shot, place }: SourceLine, layout: Layout, complain: Complain): string {
  const [set = '', prop = '', words] = shot.split(' ');
  const unknown = !Object.hasOwn(sets, set) ? set : !Object.hasOwn(props, prop) ? prop : undefined;
  if (unknown !== undefined) {
    complain(place, `there is no drawing "${unknown}": a line of a video stands below "@ set prop"`);
    return '';
  }
  const { floor, prop: at } = layout;
  return (
    sets[set]!(SIZE.width, SIZE.height, floor) +
    placed(props[prop]!, at.x, at.y, 1) +
    (words ? caption(words, layout) : '')
  );
}

export function drawFilm({ fields, lines, place }: Block, complain: Complain): Film {
  const hasSubtitles = fields['subtitles'] === 'bottom';
  const layout = layoutWith(hasSubtitles ? 0 : 34);
  const cast = (fields['cast']?.split(',') ?? []).map((part) => part.trim().split(' '));
  if (cast.length > layout.people.length) complain(place, `there is room for a cast of ${layout.people.length}`);

  const people = ({ people: places }: Layout, speaking: string, mouth: Mouth): string =>
    places
      .map(({ x, y }, at) => {
        const [role, speaker = ''] = cast[at] ?? [];
        return role
          ? `<g transform="translate(${x} ${y}) scale(1)">${person(role, speaker, role === speaking ? mouth : 'waiting')}</g>`
          : '';
      })
      .join('');

  const coverLayout = layoutWith(40);
  // A wrong shot is told once, with its line.
  const cover = lines[0] ? scenery(lines[0], coverLayout, () => {}) + people(coverLayout, '', 'waiting') : '';
  const drawn = lines.map((one) => {
    const stage = scenery(one, layout, complain);
    const said = hasSubtitles ? subtitle(one.text) : '';
    const frame = (mouth: Mouth): string => stage + people(layout, one.role, mouth) + said;
    return { waiting: frame('waiting'), open: frame('open'), shut: frame('shut') };
  });
  return { ...SIZE, lines: drawn, cover };
}
