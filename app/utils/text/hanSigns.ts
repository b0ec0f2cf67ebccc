/** The characters that a national set lists, from its own rows of them: every browser can decode them. */
function charactersOf(encoding: string, lastRow: number): string {
  const cells: number[] = [];
  for (let row = 0xb0; row <= lastRow; row += 1) {
    for (let cell = 0xa1; cell <= 0xfe; cell += 1) cells.push(row, cell);
  }
  return new TextDecoder(encoding).decode(Uint8Array.from(cells));
}

const writtenInJapanese = charactersOf('euc-jp', 0xf4);
const writtenInChinese = charactersOf('gbk', 0xf7);

const HAN = /\p{Script=Han}/u;

const hanSigns = (text: string): string[] => [...text].filter((sign) => HAN.test(sign) && sign !== '々');

/** Has characters that Japanese does not write, such as 语. */
export const hasChineseSigns = (text: string): boolean =>
  hanSigns(text).some((sign) => !writtenInJapanese.includes(sign));

/** Has characters that simplified Chinese does not write, such as 語. */
export const hasJapaneseSigns = (text: string): boolean =>
  hanSigns(text).some((sign) => !writtenInChinese.includes(sign));
