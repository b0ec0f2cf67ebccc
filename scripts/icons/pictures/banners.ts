/*
 * Paints wide banners with words at the left and a small scene at the right. The props are SVG
 * text on a shared plane of 100 by 100; a scene shrinks and places them together with birds, and
 * `paintBanner` lays ground, hills, scene and words over one another. The table at the end of this
 * chain turns each entry into a picture named after its key.
 */
import type { Picture } from '../picture';
import { lettering } from '../render';
import { bird } from './bird';
import { lemon, lilac, mint, peach, pink, sky, type Ground } from './coverKit';
import { disc, line, place, rect, shape } from './shapes';

// The mall shows one of these alone, on its top. Each says in its own words where it leads.

const WIDTH = 358;
/**
 * Units of the drawing, not pixels: the file has three times as many each way, 1074 by 450.
 */
const HEIGHT = 150;

/**
 * In the pairs of colours the order counts: `ground` runs from the upper left to the lower right,
 * and `hills` has the one behind first.
 */
interface Banner {
  title: string;
  line: string;
  ground: Ground;
  /** The hills behind and before. */
  hills: Ground;
  /** Of the title, and of the button and the line below it. */
  ink: Ground;
  /** At the right, in front of the hills. */
  scene: string;
}

/** On a plane of 100 by 100, as all that follow. */
const paper =
  rect(10, 8, 80, 92, '#fffdf6', 8) +
  rect(20, 18, 60, 32, '#ffb24a', 5) +
  shape('M20 50L40 30L54 44L64 36L80 50Z', '#f4633f') +
  line('M22 62H78M22 74H78M22 86H56', '#b9d9c9', 5);
/**
 * Cover and page both end at x 88, but the page starts 10 further right, which leaves the red
 * spine. The short strokes cross that edge as the binding.
 */
const notebook =
  rect(10, 6, 78, 92, '#f4633f', 9) +
  rect(20, 6, 68, 92, '#fffdf6', 7) +
  line('M34 28H76M34 44H76M34 60H62', '#e2b04a', 5) +
  line('M8 24H20M8 42H20M8 60H20M8 78H20', '#8a5a00', 5);
const pencil = `<g transform="rotate(24 50 50)">${rect(43, 4, 14, 66, '#3d8bf2')}${shape('M43 4C43 -4 57 -4 57 4V11H43Z', '#ff9fa8')}${shape('M43 70H57L50 86Z', '#ffe0b8')}${shape('M47.4 80H52.6L50 86Z', '#29424f')}</g>`;

/**
 * The sign is set at x 50, the middle of the body between 2 and 98; the tail at the lower left
 * does not count.
 */
const bubble = (colour: string, sign: string) =>
  shape('M18 8H82C92 8 98 14 98 24V58C98 68 92 74 82 74H48L28 92V74H18C8 74 2 68 2 58V24C2 14 8 8 18 8Z', colour) +
  lettering(sign, 50, 60, 50, '#fff');

/**
 * The white outline repeats the path and comes second, so half of its width covers the yellow.
 */
const bolt = shape('M58 2L18 56H44L36 98L82 38H54Z', '#ffc83d') + line('M58 2L18 56H44L36 98L82 38H54Z', '#fff', 5);

/**
 * The pole is longer than the plane of 100. At scale 0.56 it still measures about 82 units, and
 * the birds placed after it hide its foot.
 */
const flag = line('M14 4V150', '#8a6a4a', 6) + shape('M17 8C40 -2 56 20 88 8V52C56 64 40 42 17 52Z', '#ff7d6b');

const medal =
  shape('M30 50L18 98L38 88L50 100L62 88L82 98L70 50Z', '#f4633f') +
  disc(50, 38, 34, '#ffc83d') +
  disc(50, 38, 25, '#ffdf83') +
  shape('M50 20L55.6 31.6L68 33.4L59 42.4L61 55L50 49L39 55L41 42.4L32 33.4L44.4 31.6Z', '#fff');

/**
 * Within `scene` later parts lie in front, which is why the team banner names its large middle
 * bird last.
 */
const banners: Record<string, Banner> = {
  'shop-hero-banner': {
    title: '精选文章',
    line: '读日语，也读懂日本',
    ground: mint,
    hills: ['#74cfa8', '#3fb485'],
    ink: ['#0b573f', '#058257'],
    scene:
      place(220, 72, 0.6, paper) + place(258, 42, 0.48, bird({ eyes: 'happy', beak: 'singing', left: 20, right: 125 })),
  },
  'notes-banner': {
    title: '笔记社区',
    line: '看看学友怎么记日语',
    ground: lemon,
    hills: ['#f7cf68', '#eeb63e'],
    ink: ['#6b4300', '#9a5b00'],
    scene:
      place(222, 74, 0.62, notebook) +
      place(256, 42, 0.48, bird({ left: 18, right: 115 })) +
      place(314, 40, 0.48, pencil),
  },
  'questions-banner': {
    title: '疑问互助',
    line: '问一问，学友来解答',
    ground: sky,
    hills: ['#86c1f4', '#5aa5ea'],
    ink: ['#0f3f73', '#1d5fae'],
    scene:
      place(206, 34, 0.5, bubble('#ff9b57', '?')) +
      place(302, 8, 0.42, bubble('#1ba874', '!')) +
      place(248, 48, 0.46, bird({ beak: 'singing', left: 100, right: 30 })),
  },
  'duel-banner': {
    title: 'PK 对战',
    line: '同一道题，看谁答得快',
    ground: peach,
    hills: ['#ffb27d', '#fb9556'],
    ink: ['#7c2d0c', '#b83c0b'],
    scene:
      place(196, 54, 0.42, bird({ right: 100, lean: 5 })) +
      place(278, 54, 0.42, bird({ coat: 'blue', sprout: false, left: 100, lean: -5 })) +
      place(258, 16, 0.42, bolt),
  },
  'team-banner': {
    title: '组队背词',
    line: '找几个伙伴，每天一起背',
    ground: lilac,
    hills: ['#b3a3fb', '#9480f2'],
    ink: ['#3b2a86', '#6443cf'],
    scene:
      place(296, 12, 0.56, flag) +
      place(198, 62, 0.36, bird({ coat: 'blue', sprout: false, eyes: 'happy', left: 110 })) +
      place(288, 62, 0.36, bird({ eyes: 'happy', right: 20 })) +
      place(234, 54, 0.44, bird({ eyes: 'happy', beak: 'singing' })),
  },
  'profile-banner': {
    title: '个人主页',
    line: '成就、任务和积分都在这里',
    ground: pink,
    hills: ['#ff9dbd', '#f57ba4'],
    ink: ['#7d1a45', '#b3265f'],
    scene:
      place(222, 62, 0.66, medal) + place(258, 42, 0.48, bird({ eyes: 'wink', beak: 'singing', left: 24, right: 120 })),
  },
};

/**
 * `line` is renamed to `words` here, as it would otherwise shadow the drawing function of that
 * name.
 */
function paintBanner({ title, line: words, ground, hills, ink, scene }: Banner): string {
  // The words come last so that no hill or scene can cover them. The button spans 23 to 91, hence
  // its label at the middle, 57; a radius of 13, half its height, makes the ends round.
  return `<defs><linearGradient id="dawn" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${ground[0]}"/><stop offset="1" stop-color="${ground[1]}"/></linearGradient></defs>
${rect(0, 0, WIDTH, HEIGHT, 'url(#dawn)')}<g opacity=".4">${disc(292, 74, 70, '#fff')}</g>
${shape(`M170 ${HEIGHT}C214 122 262 124 300 130C326 134 344 128 ${WIDTH} 120V${HEIGHT}Z`, hills[0])}${shape(`M226 ${HEIGHT}C262 132 310 140 ${WIDTH} 134V${HEIGHT}Z`, hills[1])}${scene}
${lettering(title, 23, 60, 29, ink[0], 'start')}${lettering(words, 23, 83, 12.6, ink[1], 'start')}${rect(23, 98, 68, 26, ink[1], 13)}${lettering('去看看', 57, 115.5, 12, '#fff')}`;
}

export const bannerPictures: Picture[] = Object.entries(banners).map(([name, banner]) => ({
  path: `static/hero/${name}.png`,
  width: WIDTH * 3,
  height: HEIGHT * 3,
  shapes: paintBanner(banner),
  view: [0, 0, WIDTH, HEIGHT],
}));
