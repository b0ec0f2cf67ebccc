/*
 * Draws the pictures as strings of SVG markup, put together from the kit's parts, and keeps the
 * finished strings in one read-only map. All of them are built once, when the module loads. Four
 * functions hold what two pictures share and take the part that differs as an argument, so a
 * change in one of them shows in both pictures. Markup is joined in painting order: what stands
 * later in a string covers what stands before it.
 */
import {
  bag,
  box,
  carriage,
  chair,
  clock,
  disc,
  FLOOR,
  GLASS,
  openDoor,
  person,
  sash,
  scene,
  shape,
  table,
  TABLE_TOP,
  words,
} from './kit';

/**
 * The names are bound by position: a colour inserted in the middle shifts every name after it.
 */
const [BLUE, PINK, YELLOW, GREEN, GREY, LILAC] = ['#93c5fd', '#f9a8b8', '#fde68a', '#a7e3c0', '#9ca3af', '#c4b5fd'];

/**
 * Like the four below, this counts from the person who has it, not from the corner of the picture,
 * so one string serves the persons at x 470 and x 390.
 */
const rucksack = box(-46, -2, 30, 48, '#f59e0b', 10);
/**
 * Centres 17 apart with a radius of 7 leave a gap of 3 between the lenses. They have no fill, so
 * the face stays visible.
 */
const glasses = disc(0, 1, 7, 'none') + disc(17, 1, 7, 'none');
/**
 * The path goes 14 down and 14 back up to its start: a drop from y -22 to y -8.
 */
const sweat = shape('M-38 -22q-9 14 0 14q9 0 0 -14Z', GLASS);
/**
 * The lens sits in the middle of the body: -2 + 42 / 2 = 19 and -26 + 28 / 2 = -12. Move both
 * together.
 */
const camera = box(-2, -26, 42, 28, GREY) + disc(19, -12, 8, GLASS);
/**
 * The curve is relative and ends at (10, 4); the capital V is absolute and draws the stick from
 * there down to y 96.
 */
const cane = shape('M-4 -2q14 -10 14 6V96');

/**
 * The thing is painted after the table and the plate, so it lies over both. It brings its own
 * place in picture coordinates: on the table by TABLE_TOP, or under it by FLOOR. The plate is 12
 * high and starts at TABLE_TOP - 12, so it rests on the table.
 */
const restaurant = (thing: string): string =>
  scene(
    sash(250, 50) + chair(130),
    person({ x: 130, shirt: PINK, hair: 'long', pose: 'sitting', gesture: 'raised', speaks: true }),
    table(186, 170) + shape(`M214 ${TABLE_TOP - 12}h64l-10 12h-44Z`, 'white') + thing,
    person({
      x: 470,
      shirt: 'white',
      facing: -1,
      mood: 'smiling',
      gesture: 'holding',
      inHand: box(-22, -14, 68, 7, GREY),
      onFace: shape('M4 34l-10 -6v12l20 -12v12Z', '#374151'),
    }),
  );

/**
 * Gives plain markup, not a whole scene, so that callers can set it behind their own persons. The
 * table follows the teacher and covers what is behind it. Each book lies 13 higher and 3 further
 * right than the last: the third is at x 348, y TABLE_TOP - 39.
 */
const teacherAtDesk = (busy: string): string =>
  [
    chair(520, -1) +
      person({ x: 520, shirt: GREY, facing: -1, pose: 'sitting', gesture: 'holding', onFace: glasses + busy }),
    table(330, 144),
    ...[PINK, BLUE, YELLOW].map((color, at) => box(342 + at * 3, TABLE_TOP - 13 * (at + 1), 58, 13, color, 2)),
  ].join('');

/**
 * The helper's hair also decides the shirt: long goes with pink, short with blue. The green bag is
 * placed in picture coordinates, apart from the person at x 400, so it doesn't follow when that x
 * changes.
 */
const heavyLoad = (helper: 'short' | 'long', isOld: boolean): string =>
  scene(
    person({ x: 170, shirt: helper === 'long' ? PINK : BLUE, hair: helper, gesture: 'reaching', speaks: true }),
    `<g transform="translate(440 222)">${bag(GREEN, 66, 54)}</g>`,
    person({
      x: 400,
      shirt: LILAC,
      facing: -1,
      hair: isOld ? 'bun' : 'long',
      isOld,
      mood: 'troubled',
      pose: 'walking',
      gesture: 'holding',
      inHand: bag(YELLOW, 76, 66),
      onFace: sweat,
    }),
  );

/**
 * The companion is painted over the mountain and the ground line but behind both speakers. The
 * white cap repeats the top edge from x 268 to x 312, and its lower corners, at y 97, lie on the
 * slopes: reshape both paths together.
 */
const askingForPhoto = (companion: string): string =>
  scene(
    shape('M150 200L268 62h44L440 200Z', '#c7d7ee') + shape('M238 97L268 62h44l33 35l-30 -8l-22 14l-24 -14Z', 'white'),
    shape('M0 200H600') + companion,
    person({ x: 180, shirt: PINK, hair: 'long', mood: 'smiling', gesture: 'reaching', inHand: camera, speaks: true }),
    person({ x: 470, shirt: GREEN, facing: -1, pose: 'walking' }),
  );

/** What somebody would say here, by the name under which a paper asks for the picture. The arrow points at who speaks. */
export const scenes: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'leaving-home': scene(
      openDoor(430) + disc(516, 92, 15, YELLOW) + clock(250, 66, 'v-16v16l-10 7'),
      person({ x: 120, shirt: PINK, hair: 'bun', mood: 'smiling' }),
      person({
        x: 470,
        shirt: BLUE,
        mood: 'smiling',
        pose: 'walking',
        gesture: 'raised',
        onBack: rucksack,
        speaks: true,
      }),
    ),
    'empty-glass': restaurant(shape(`M300 ${TABLE_TOP - 36}h28l-4 36h-20Z`, 'white')),
    'dropped-spoon': restaurant(
      box(250, FLOOR + 14, 44, 6, '#e5e7eb', 3) +
        box(288, FLOOR + 9, 26, 16, '#e5e7eb', 8) +
        shape('M262 262v34M278 252v44M294 262v34'),
    ),
    'friend-with-load': heavyLoad('short', false),
    'old-woman-with-load': heavyLoad('long', true),
    'fast-lesson': scene(
      box(300, 40, 270, 130, '#3f6f5c') + words(400, 92, 'にほんご', 26, 'white') + chair(110),
      person({
        x: 110,
        shirt: YELLOW,
        hair: 'long',
        mood: 'troubled',
        pose: 'sitting',
        gesture: 'raised',
        speaks: true,
      }),
      table(164, 110) + words(52, 128, '？', 40),
      person({ x: 500, shirt: GREY, facing: -1, gesture: 'reaching', onFace: glasses }),
    ),
    'free-seat': scene(
      carriage(),
      person({ x: 490, shirt: PINK, facing: -1, hair: 'long', pose: 'sitting' }),
      person({ x: 170, shirt: BLUE, gesture: 'reaching', speaks: true }),
    ),
    'giving-up-seat': scene(
      carriage(),
      person({ x: 520, shirt: YELLOW, facing: -1, hair: 'long', pose: 'sitting' }),
      person({ x: 370, shirt: BLUE, facing: -1, mood: 'smiling', pose: 'sitting', gesture: 'reaching', speaks: true }),
      person({ x: 140, shirt: LILAC, hair: 'bun', isOld: true, gesture: 'holding', inHand: cane }),
    ),
    'busy-teacher': scene(
      sash(300, 44) + teacherAtDesk(sweat),
      person({
        x: 170,
        shirt: YELLOW,
        hair: 'long',
        gesture: 'holding',
        inHand: box(-6, -38, 32, 42, 'white'),
        speaks: true,
      }),
    ),
    'teachers-door': scene(
      openDoor(80) + box(250, 70, 130, 40, 'white') + words(315, 98, 'せんせい') + teacherAtDesk(''),
      person({ x: 140, shirt: BLUE, pose: 'walking', speaks: true }),
    ),
    'open-bag': scene(
      person({ x: 170, shirt: BLUE, mood: 'troubled', pose: 'walking', gesture: 'reaching', speaks: true }),
      person({
        x: 440,
        shirt: GREEN,
        hair: 'long',
        mood: 'smiling',
        pose: 'walking',
        onBack:
          `<g transform="rotate(-32 -62 4)">${box(-78, -26, 26, 38, '#b45309')}${disc(-65, -14, 3, YELLOW)}</g>` +
          box(-72, 0, 56, 56, '#f59e0b', 10) +
          shape('M-72 6q-26 8 -20 34l20 -10Z', YELLOW),
      }),
    ),
    'photo-of-one': askingForPhoto(''),
    'photo-of-two': askingForPhoto(person({ x: 96, shirt: YELLOW, hair: 'bun', mood: 'smiling' })),
    'leaving-office': scene(
      openDoor(60) + clock(320, 62, 'v-17v30') + chair(520, -1),
      person({ x: 520, shirt: LILAC, facing: -1, hair: 'long', pose: 'sitting', gesture: 'holding' }),
      table(340, 134) + shape(`M466 ${TABLE_TOP - 5}h-56l-16 -48h7l15 43`, GREY),
      person({ x: 210, shirt: GREY, mood: 'smiling', inHand: bag('#92400e'), speaks: true }),
    ),
    'sick-friend': scene(
      openDoor(450) + sash(230, 50),
      person({ x: 140, shirt: BLUE, mood: 'troubled', gesture: 'raised', speaks: true }),
      person({
        x: 390,
        shirt: YELLOW,
        hair: 'long',
        pose: 'walking',
        onBack: rucksack,
        onFace: box(-5, 7, 30, 18, 'white', 6) + shape('M-5 11l-18 -6') + sweat,
      }),
    ),
  }),
);
