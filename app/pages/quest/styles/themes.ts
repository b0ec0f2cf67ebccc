/** Places are in percent of the map's width and height. */
type Decoration = readonly [picture: string, sizePx: number, left: number, top: number];

interface Theme {
  ground: string;
  title: string;
  subtitle: string;
  progress: number;
  decorations: readonly Decoration[];
  dark?: boolean;
  /** Smaller icons, the robot within a circle of its own, and a halo in place of the ring. */
  dainty?: boolean;
}

export type ThemeName = 'a' | 'b' | 'c' | 'd';

// prettier-ignore
export const themes: Record<ThemeName, Theme> = {
  a: {
    ground: '#9caebf, #d8d4c2 40%, #a4d2d4', title: '主关卡1', subtitle: '关卡介绍', progress: 21, dainty: true,
    decorations: [['boat', 60, 20, 25], ['volcano', 72, 70, 35], ['palm', 48, 75, 48], ['palm', 48, 25, 60], ['duck', 30, 75, 72], ['duck', 36, 80, 88]],
  },
  b: {
    ground: '#f3b6d3, #ffebf5, #e2a4c0', title: '主关卡2', subtitle: '樱花满开', progress: 17,
    decorations: [['fuji', 84, 70, 25], ['torii', 60, 20, 35], ['blossom', 48, 65, 50], ['blossom', 36, 25, 60], ['lantern', 36, 80, 65], ['blossom', 48, 40, 80]],
  },
  c: {
    ground: '#0b1033, #2a1b54, #120524', title: '主关卡3', subtitle: '星际漫游', progress: 24, dark: true,
    decorations: [['planet', 72, 20, 20], ['rocket', 48, 75, 30], ['star', 36, 40, 45], ['satellite', 48, 15, 60], ['comet', 60, 85, 70], ['visitor', 48, 30, 85]],
  },
  d: {
    ground: '#87c38f, #d4e09b, #4f772d', title: '主关卡4', subtitle: '绿野仙踪', progress: 28,
    decorations: [['tree', 72, 15, 25], ['mushroom', 48, 75, 35], ['tree', 60, 85, 50], ['tent', 60, 25, 60], ['butterfly', 36, 65, 75], ['log', 48, 30, 85]],
  },
};

/** `dots` lead from each to the next. */
export const sampleNodes = [
  { left: 48, top: 15, dots: 6 },
  { left: 32, top: 32, dots: 5 },
  { left: 40, top: 48, dots: 5 },
  { left: 55, top: 65, dots: 4 },
  { left: 45, top: 82, dots: 3, current: true },
  { left: 30, top: 96, dots: 0 },
];

/** Broad and pale, behind everything. */
export const sampleHills = [
  [85, 28],
  [10, 52],
  [90, 76],
  [20, 98],
] as const;

/** The part of each leg that the circles and their stars leave free. */
const [FIRST_DOT, LAST_DOT] = [0.42, 0.74];

export const sampleDots = sampleNodes.flatMap(({ left, top, dots }, at) =>
  Array.from({ length: dots }, (_, dot) => {
    const next = sampleNodes[at + 1]!;
    const way = FIRST_DOT + ((LAST_DOT - FIRST_DOT) * dot) / (dots - 1);
    return { left: left + (next.left - left) * way, top: top + (next.top - top) * way };
  }),
);
