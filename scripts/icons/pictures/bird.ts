/** The bird of the app, a white-eye with the sprout of the logo on its head, on a plane of 200 by 200. */
interface Pose {
  /**
   * The values are the keys of `EYES`, as those of `beak` are the keys of `BEAKS`; a new one needs
   * an entry there.
   */
  eyes?: 'open' | 'happy' | 'wink' | 'sad';
  beak?: 'closed' | 'singing' | 'sad';
  /** Turn of each wing in degrees: 0 hangs down, 100 and more waves. */
  left?: number;
  right?: number;
  /** Lean of the whole body in degrees. */
  lean?: number;
  sprout?: boolean;
  coat?: keyof typeof COATS;
  feet?: boolean;
  /** What it holds under its wings. */
  held?: string;
  /** What it wears over everything. */
  worn?: string;
}

/**
 * Has to stand above `EYES`, which calls `eye` and `closed` while the module loads. Those
 * functions are hoisted, this constant is not.
 */
const INK = '#21433a';

/**
 * The first two colours shade the body from top to bottom, the last two the wings.
 */
const COATS = {
  green: ['#5ed6a3', '#27b17d', '#2fb984', '#14946a'],
  blue: ['#8cc4ff', '#4b8ff0', '#5b9df5', '#2f6fd6'],
  orange: ['#ffc27d', '#f28d3a', '#f9a04f', '#da701f'],
} as const;

/**
 * The ids carry the coat, since birds of different coats can share one picture and would otherwise
 * take each other's colours. The belly is the same for all coats and needs no such ending.
 */
const defs = (coat: keyof typeof COATS) => `<defs>
<linearGradient id="coat-${coat}" x1="0" y1="0" x2="0" y2="1"><stop stop-color="${COATS[coat][0]}"/><stop offset="1" stop-color="${COATS[coat][1]}"/></linearGradient>
<linearGradient id="wing-${coat}" x1="0" y1="0" x2="0" y2="1"><stop stop-color="${COATS[coat][2]}"/><stop offset="1" stop-color="${COATS[coat][3]}"/></linearGradient>
<linearGradient id="belly" x1="0" y1="0" x2="0" y2="1"><stop stop-color="#fff3b8"/><stop offset=".55" stop-color="#fffaf0"/></linearGradient>
</defs>`;

/**
 * The eyes sit 28 to either side of the middle at 100. The brows of `sad` are drawn with `closed`
 * too, as slanted strokes above the eyes.
 */
const EYES = {
  open: eye(72) + eye(128),
  happy: closed(72, 'M-9 4Q0 -8 9 4') + closed(128, 'M-9 4Q0 -8 9 4'),
  wink: eye(72) + closed(128, 'M-9 3Q0 -7 9 3'),
  sad: eye(72, 3) + eye(128, 3) + closed(70, 'M-13 -14L4 -19') + closed(130, 'M13 -14L-4 -19'),
};

function ring(x: number): string {
  return `<circle cx="${x}" cy="94" r="15.5" fill="#fff"/>`;
}

/**
 * `down` lowers the pupil and its glints but not the white ring. With 3 the pupil ends at 107,
 * still inside the ring, which ends at 109.5.
 */
function eye(x: number, down = 0): string {
  return `${ring(x)}<circle cx="${x}" cy="${94 + down}" r="10" fill="${INK}"/><circle cx="${x + 3.5}" cy="${90 + down}" r="3.6" fill="#fff"/><circle cx="${x - 3.5}" cy="${98 + down}" r="1.7" fill="#fff" opacity=".8"/>`;
}

function closed(x: number, arc: string): string {
  return `<path transform="translate(${x} 94)" d="${arc}" fill="none" stroke="${INK}" stroke-width="5" stroke-linecap="round"/>`;
}

const BEAKS = {
  closed:
    '<path d="M100 100C105 100 110 104 109 107C107 112 103 116 100 116C97 116 93 112 91 107C90 104 95 100 100 100Z" fill="#f59a3c"/><path d="M91.5 107.5Q100 111 108.5 107.5" fill="none" stroke="#c96f1d" stroke-width="2" stroke-linecap="round"/>',
  singing:
    '<path d="M90 108C90 122 95 128 100 128C105 128 110 122 110 108Z" fill="#b84a3a"/><path d="M95 122Q100 117 105 122Q103 128 100 128Q97 128 95 122Z" fill="#ff9d8a"/><path d="M100 99C106 99 112 105 111 109C107 111 93 111 89 109C88 105 94 99 100 99Z" fill="#f59a3c"/>',
  sad: '<path d="M100 101C105 101 110 106 109 110C104 107 96 107 91 110C90 106 95 101 100 101Z" fill="#f59a3c"/><path d="M92 111Q100 107 108 111Q104 115 100 115Q96 115 92 111Z" fill="#d97a24"/>',
};

/** Drawn hanging down from the shoulder at 0, 0. */
const WING =
  'M2 -14C-11 -15 -17 -1 -16 16C-15 32 -6 43 5 50C8 52 11 50 11 47C14 46 16 43 15 40C18 37 18 33 17 28C17 8 14 -13 2 -14Z';

/**
 * The transforms apply from right to left: turn, mirror, move to the shoulder at x 39 or 161.
 * Mirroring after the turn makes equal turns lift both wings outwards. The extra 5 degrees hold a
 * resting wing slightly off the body; a turn of 100 raises its tip just above the shoulder.
 */
function wing(side: -1 | 1, turn: number, coat: string): string {
  const [x, y] = [100 + side * 61, 116];
  return `<path transform="translate(${x} ${y}) scale(${side} 1) rotate(${-turn - 5})" d="${WING}" fill="url(#wing-${coat})"/>`;
}

const SPROUT =
  '<path d="M100 44C100 36 101 30 101 24" fill="none" stroke="#7cc23a" stroke-width="5" stroke-linecap="round"/><path d="M101 27C97 12 84 8 73 11C76 23 87 30 101 27ZM101 27C103 10 116 4 130 6C130 20 118 30 101 27Z" fill="#97d84a"/>';

const FEET = [82, 118]
  .map(
    (x) =>
      `<path d="M${x} 170V181M${x - 8} 183L${x} 180L${x + 8} 183" fill="none" stroke="#f59a3c" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/>`,
  )
  .join('');

/**
 * An empty call gives the green bird at rest.
 */
export function bird({
  eyes = 'open',
  beak = 'closed',
  left = 0,
  right = 0,
  lean = 0,
  sprout = true,
  coat = 'green',
  feet = true,
  held = '',
  worn = '',
}: Pose = {}): string {
  // The lean turns about 100, 180, near the feet, so the bird tilts without leaving its place.
  // Feet and sprout come before the body, which hides their ends; `held` lies below the wings and
  // `worn` above them.
  return `${defs(coat)}<g transform="rotate(${lean} 100 180)">${feet ? FEET : ''}${sprout ? SPROUT : ''}
<path d="M100 38C141 38 165 72 167 114C169 155 140 174 100 174C60 174 31 155 33 114C35 72 59 38 100 38Z" fill="url(#coat-${coat})"/>
<path d="M100 110C130 105 148 126 148 146C148 162 126 168 100 168C74 168 52 162 52 146C52 126 70 105 100 110Z" fill="url(#belly)"/>
<ellipse cx="58" cy="117" rx="9" ry="6" fill="#ffab9a"/><ellipse cx="142" cy="117" rx="9" ry="6" fill="#ffab9a"/>
${EYES[eyes]}${BEAKS[beak]}${held}${wing(-1, left, coat)}${wing(1, right, coat)}${worn}</g>`;
}
