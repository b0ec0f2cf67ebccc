import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { toKatakana } from '../../contract/japanese/kana';
import { launchOptions } from '../../e2e/kit/chromium';
import { type Point, piecesOf } from '../../server/handwriting/ink';
import { inkOfPng } from '../../server/handwriting/picture';

/** The centre lines of each kana in one font, in ems from the middle of its square. */
export type Hand = Map<string, Point[]>;

/** Where they come from stands in content/handwriting/LICENSE.md. */
const fontFiles = [
  'KleeOne-Regular.ttf',
  'setofont.ttf',
  'kiloji.ttf',
  'YOzRS_.ttf',
  'yomogi-japanese-400-normal.woff2',
  'zen-kurenaido-japanese-400-normal.woff2',
  'yusei-magic-japanese-400-normal.woff2',
  'zen-maru-gothic-japanese-400-normal.woff2',
];

const HIRAGANA =
  'あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやゆよらりるれろわをん' +
  'がぎぐげござじずぜぞだぢづでどばびぶべぼぱぴぷぺぽ';

export const tableKana = [...HIRAGANA, ...toKatakana(HIRAGANA), 'ヴ', 'ー'];

const EM_PX = 96;
const CELL_PX = 128;
const COLUMNS = 12;
const SHEET = { width: COLUMNS * CELL_PX, height: Math.ceil(tableKana.length / COLUMNS) * CELL_PX };

/** Looks for the fonts anywhere below the folder. A browser draws them, as it knows both of their formats. */
export async function readHands(folder: string): Promise<Hand[]> {
  const present = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  const paths = fontFiles.map((file) => {
    const path = present.find((one) => basename(one) === file);
    if (!path) throw new Error(`There is no ${file} below ${folder}`);
    return join(folder, path);
  });
  const browser = await chromium.launch(launchOptions());
  try {
    const page = await browser.newPage({ viewport: SHEET });
    const hands: Hand[] = [];
    for (const path of paths) hands.push(handOn(await sheetOf(page, path)));
    return hands;
  } finally {
    await browser.close();
  }
}

async function sheetOf(page: Page, fontPath: string): Promise<Buffer> {
  await page.setContent(`<style>
    @font-face { font-family: Hand; src: url(data:font/ttf;base64,${readFileSync(fontPath, 'base64')}) }
    body { margin: 0; display: grid; grid-template-columns: repeat(${COLUMNS}, ${CELL_PX}px); text-align: center;
      font: ${EM_PX}px/${CELL_PX}px Hand }
  </style>${tableKana.map((kana) => `<div>${kana}</div>`).join('')}`);
  // Rejects for a file that is no font, where the page would draw in another without a word.
  await page.evaluate(`document.fonts.load('${EM_PX}px Hand', 'あ').then(() => {})`);
  return page.screenshot();
}

function handOn(sheet: Buffer): Hand {
  const hand: Hand = new Map(tableKana.map((kana) => [kana, []]));
  const inEms = (place: number): number => ((place % CELL_PX) - CELL_PX / 2) / EM_PX;
  for (const [x, y] of piecesOf(inkOfPng(sheet, SHEET.width)!).flatMap(({ points }) => points)) {
    const kana = tableKana[Math.floor(y / CELL_PX) * COLUMNS + Math.floor(x / CELL_PX)]!;
    hand.get(kana)!.push([inEms(x), inEms(y)]);
  }
  return hand;
}
