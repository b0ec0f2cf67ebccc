/*
 * Turns compiled dictionary entries into wordbooks by two ways: a book for each listed JLPT level,
 * and books parsed from hand-written text. Both draw on the list from `themedEntries`, whose order
 * decides the order of words and chapters, so it has to be made first. `makeChapters` cuts the
 * words into chapters for the level books and for the `+` lines of the written ones. The parser
 * does not stop at a bad line: it notes a finding and reads on, so one run shows the faults of a
 * whole file.
 */
import { basename, dirname } from 'node:path';
import type { CompiledEntry, CompiledWordbook, SourceRecord } from '../../contract/content';
import { entryName, type Finding, type SourceEntry } from './notation';

/**
 * Bounds both steps of `makeChapters`: small themes join only up to this size, and anything larger
 * is split.
 */
const LARGEST_CHAPTER = 25;
/**
 * A wish and no guarantee: 8 words after a chapter of 20 stay alone, as 28 would be more than
 * `LARGEST_CHAPTER`.
 */
const SMALLEST_CHAPTER = 10;
const MOST_THEMES_NAMED = 2;

/** An intro also stands behind "适合：". With fewer words than `whole`, a book is only a selection of its level, and says so. */
const levelBooks = [
  {
    level: 5,
    whole: 600,
    title: 'JLPT N5 词汇',
    intro: '零基础入门，从打招呼到买东西，先学日常生活离不开的词。',
  },
  {
    level: 4,
    whole: 500,
    title: 'JLPT N4 词汇',
    intro: '具备 N5 基础，想把话说得更完整、更自然。',
  },
  { level: 3, whole: 1200, title: 'JLPT N3 词汇', intro: '进阶提升，从日常会话走向新闻、工作和书面表达。' },
  { level: 2, whole: 1200, title: 'JLPT N2 词汇', intro: '冲刺 N2，读懂报刊和评论，应对留学与职场的各种话题。' },
  { level: 1, whole: 2000, title: 'JLPT N1 词汇', intro: '挑战 N1，读懂抽象的论述，体会细腻的语感，走向运用自如。' },
];

/** A word of a level, and the theme it stands under in the dictionary's files. */
interface ThemedEntry {
  id: number;
  /**
   * 0 if the first part of speech gives no level; such a word is in no level book.
   */
  level: number;
  common: boolean;
  theme: string;
}

/** In the order of the files; but a word that stands among those of another level comes after all others. */
export function themedEntries(sources: SourceEntry[], compiled: CompiledEntry[]): ThemedEntry[] {
  // Theme and file stand only in the sources, so the two lists are matched by headword and kana
  // together. Of two sources with the same name the later one counts.
  const byName = new Map(sources.map((entry) => [entryName(entry.headword, entry.kana), entry]));
  const words = compiled.map(({ id, headword, kana, common, pos_list }) => {
    const { theme = '', file = '' } = byName.get(entryName(headword, kana)) ?? {};
    // The first part of speech decides, even if later ones have other levels.
    const level = pos_list[0]?.jlpt_level ?? 0;
    // The folder right above the file is compared with the level: a word of level 2 from a file in
    // `n3` is a guest. So is a word without a source, whose file is empty.
    return { id, level, common, theme, isGuest: basename(dirname(file)) !== `n${level}` };
  });
  // The sort is stable, so both the regular words and the guests keep their order among
  // themselves.
  return words.sort((one, other) => Number(one.isGuest) - Number(other.isGuest));
}

/** The themes of the dictionary are the chapters of its levels. */
export function makeLevelBooks(themed: ThemedEntry[]): CompiledWordbook[] {
  return levelBooks.map(({ level, whole, title, intro }) => {
    // Filtering keeps the order. A level without words still gives a book, with no chapters.
    const words = themed.filter((word) => word.level === level);
    return {
      key: `n${level}`,
      category: 'jlpt',
      category_secondary: '',
      level,
      title,
      cover: `/static/learn/covers/n${level}.png`,
      intro: words.length < whole ? `${intro}本书精选了 N${level} 的部分词汇。` : intro,
      chapters: makeChapters(words),
    };
  });
}

/** Large themes are split evenly; small ones join the next, so that each chapter is one sitting. */
function makeChapters(words: ThemedEntry[]): CompiledWordbook['chapters'] {
  // A Map keeps the order in which its keys first came, so a theme stands where its first word
  // stood, and a guest that comes much later still lands in its own theme.
  const sections = new Map<string, number[]>();
  for (const { id, theme } of words) sections.set(theme, [...(sections.get(theme) ?? []), id]);
  const joined: { titles: string[]; ids: number[] }[] = [];
  for (const [title, ids] of sections) {
    const last = joined.at(-1);
    // Either side may be the small one. Themes of 6, 12 and 8 words: 12 joins the 6 before it,
    // which makes 18; 8 is small too, but 26 would be too many, so it starts a new chapter.
    const isSmall = ids.length < SMALLEST_CHAPTER || (last !== undefined && last.ids.length < SMALLEST_CHAPTER);
    if (last !== undefined && isSmall && last.ids.length + ids.length <= LARGEST_CHAPTER) {
      last.titles.push(title);
      last.ids.push(...ids);
    } else {
      // The ids are copied because later joins push into this array.
      joined.push({ titles: [title], ids: [...ids] });
    }
  }
  return joined.flatMap(({ titles, ids }) => {
    // Three joined themes A, B and C give "A、B等".
    const title = titles.slice(0, MOST_THEMES_NAMED).join('、') + (titles.length > MOST_THEMES_NAMED ? '等' : '');
    // 55 words give 3 parts, cut at 18 and 37, thus of 18, 19 and 18 words. A part ends at the
    // same rounded number at which the next begins, so no word is lost or doubled.
    const count = Math.ceil(ids.length / LARGEST_CHAPTER);
    return Array.from({ length: count }, (_, index) => ({
      title: count === 1 ? title : `${title}（${index + 1}）`,
      entry_ids: ids.slice(Math.round((index * ids.length) / count), Math.round(((index + 1) * ids.length) / count)),
    }));
  });
}

/** `+ N3` takes a level, `+ N3 *` its common words, and `+ N3 天气 交通` some of its themes. */
function chooseWords(line: string, themed: ThemedEntry[]): ThemedEntry[] {
  // The first piece is the "+" itself and is dropped.
  const [, level, ...choices] = line.split(/\s+/);
  const words = themed.filter((word) => `N${word.level}` === level);
  const fits = ({ common, theme }: ThemedEntry, choice: string): boolean =>
    choice === '*' ? common : choice === theme;
  if (choices.length === 0) return words;
  // One choice that fits no word empties the whole result, so that the caller reports the line
  // instead of quietly leaving a theme out.
  const isMisspelt = choices.some((choice) => !words.some((word) => fits(word, choice)));
  // The words come in the order of `themed`, not of the choices, and a word that fits two choices
  // comes once.
  return isMisspelt ? [] : words.filter((word) => choices.some((choice) => fits(word, choice)));
}

function readMaterial(line: string): SourceRecord | undefined {
  const [gloss, englishGloss, example, exampleTranslation, ...more] = line.split('|').map((part) => part.trim());
  // Exactly four filled parts are needed; a further "|" in a text spoils the line as well.
  if (!gloss || !englishGloss || !example || !exampleTranslation || more.length > 0) return undefined;
  return { gloss, englishGloss, example, exampleTranslation };
}

const categories = ['gaokao', 'kaoyan', 'gaopin', 'scene'] as const;

/** Reads a hand-picked book: lines `title:`, `category:`, `cover:` and `intro:`, then chapters of headwords or of a level. */
export function parseWordbook(
  file: string,
  source: string,
  entries: CompiledEntry[],
  themed: ThemedEntry[],
): { book: CompiledWordbook; findings: Finding[] } {
  const findings: Finding[] = [];
  // Takes off both the folders and the ending: `content/wordbooks/a.txt` becomes `a`.
  const key = file.replace(/^.*\/|\.txt$/g, '');
  const book: CompiledWordbook = {
    key,
    title: '',
    category: 'scene',
    category_secondary: '',
    level: 0,
    cover: '',
    intro: '',
    chapters: [],
  };
  // Covers the whole book and not one chapter, for single words and `+` lines alike.
  const listed = new Set<number>();
  source.split('\n').forEach((raw, index) => {
    const text = raw.trim();
    const fault = (message: string): void => {
      findings.push({ severity: 'fault', file, line: index + 1, message });
    };
    if (text === '' || text.startsWith('//')) return;
    // Undefined until the first chapter, and that alone tells header lines from words further
    // down.
    const chapter = book.chapters.at(-1);
    if (text.startsWith('## ')) {
      book.chapters.push({ title: text.slice(3).trim(), entry_ids: [] });
    } else if (text.startsWith('= ')) {
      // Material goes to the last word of the last chapter, so right after a `## ` line there is
      // none to take it.
      const entryId = chapter?.entry_ids.at(-1);
      const record = readMaterial(text.slice(2));
      if (entryId === undefined) fault('material stands below its word');
      else if (!record) fault('"= 义 | English | 例文 | 译文" expected');
      else ((book.materials ??= {})[entryId] ??= []).push(record);
    } else if (text.startsWith('+ ')) {
      const chosen = chooseWords(text, themed);
      if (chosen.length === 0) fault(`"${text.slice(2)}" names a level or a theme without words`);
      // Words already in the book are dropped without a finding, so a `+` line can fill up what
      // was picked by hand above it. A single word that is repeated is a fault.
      const fresh = chosen.filter(({ id }) => !listed.has(id));
      for (const { id } of fresh) listed.add(id);
      // If nothing fresh is left, `makeChapters` returns no chapters and this label goes unused.
      const level = `N${fresh[0]?.level}`;
      book.chapters.push(...makeChapters(fresh).map((made) => ({ ...made, title: `${level} ${made.title}` })));
    } else if (chapter === undefined) {
      // Takes the ASCII colon and the full-width one. A line of another form leaves `name` empty
      // and ends in the last fault below.
      const [, name = '', value = ''] = /^(\w+)\s*[:：]\s*(.*)$/.exec(text) ?? [];
      if (name === 'title' || name === 'cover' || name === 'intro') book[name] = value;
      else if (name === 'category') {
        const [category, scene = ''] = value.split(/\s+/);
        const known = categories.find((one) => one === category);
        if (known === undefined) fault(`the category is one of ${categories.join(', ')}`);
        else [book.category, book.category_secondary] = [known, scene];
      } else fault(`"title: …", "category: …", "cover: …" or "intro: …" expected, not "${text}"`);
    } else {
      // `学校【がっこう】` asks for headword and kana; without brackets the whole line is the headword and
      // any kana fits.
      const [, headword = text, kana] = /^(.+?)【(.+)】$/.exec(text) ?? [];
      const found = entries.filter(
        (entry) => entry.headword === headword && (kana === undefined || entry.kana === kana),
      );
      // An ambiguous headword is a fault that lists the candidates, so the writer can add the
      // kana; none is picked for them.
      const [entry] = found;
      if (entry === undefined) fault(`${text} is no entry`);
      else if (found.length > 1)
        fault(`${text} has several entries: ${found.map((one) => `${one.headword}【${one.kana}】`).join(', ')}`);
      else if (listed.has(entry.id)) fault(`${text} stands in the book already`);
      else {
        listed.add(entry.id);
        chapter.entry_ids.push(entry.id);
      }
    }
  });
  if (book.title === '') findings.push({ severity: 'fault', file, line: 1, message: 'the title is missing' });
  return { book, findings };
}
