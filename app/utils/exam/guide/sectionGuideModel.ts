import type { GuideFamily } from './documentTexts';
import { applyExamDocumentTitles, domainCodeOf, type GuidePaper, resolveGuideFamily } from './documentTitles';
import type { SectionGuide } from './guidePages';
import { type GuideItem, type GuideSection, numbersOf, spanOf } from './guideSection';
import { problemGroupTitle } from './problemTitles';

export interface SectionGuideModel {
  title: string;
  themeKey: GuideFamily;
  range: string;
  count: number;
  sections: GuideSection[];
  /** Changes with the session, the scope and every text that is shown: a guide is confirmed by its key. */
  key: string;
}

export interface SectionGuideOptions extends GuidePaper {
  items: readonly GuideItem[];
  currentNo: number;
  sessionId?: number | string;
  /** For items that bring no name of their section. */
  sectionName?: string;
  /** One guide for all sections of the page. */
  combineSections?: boolean;
}

/** The questions from one of the paper's guide pages up to the next. */
interface Block {
  items: GuideItem[];
  pages: SectionGuide[];
}

const trimmed = (text = ''): string => text.trim();

const guideSectionKey = ({ section_id = 0, section_code, section_name }: GuideItem): string =>
  section_id > 0 ? `id:${section_id}` : `code:${trimmed(section_code)}|name:${trimmed(section_name)}`;

/** FNV-1a and djb2 side by side, so that two guides of one page do not meet by chance. */
function hashGuideKey(text: string): string {
  let fnv = 2166136261;
  let djb = 5381;
  for (let index = 0; index < text.length; index += 1) {
    fnv = Math.imul(fnv ^ text.charCodeAt(index), 16777619);
    djb = Math.imul(djb, 33) ^ text.charCodeAt(index);
  }
  return `${(fnv >>> 0).toString(16)}-${(djb >>> 0).toString(16)}`;
}

/** In the order in which the keys first appear. */
function groupedBy(items: readonly GuideItem[], keyOf: (item: GuideItem) => string): GuideItem[][] {
  return [...new Set(items.map(keyOf))].map((key) => items.filter((item) => keyOf(item) === key));
}

function generatedSection(items: readonly GuideItem[], options: SectionGuideOptions): GuideSection {
  const problems = groupedBy(items, (item) => JSON.stringify([problemGroupTitle(item.set_title), domainCodeOf(item)]));
  // Errors that are done again form one section, whichever they came from.
  const names = new Set(items.map(({ section_name }) => trimmed(section_name)).filter(Boolean));
  const section: GuideSection = {
    key: guideSectionKey(items[0]!),
    title: [...names].join('、') || trimmed(options.sectionName),
    intros: [...new Set(items.map(({ section_intro }) => trimmed(section_intro)))].filter(Boolean),
    groups: problems.map((members) => ({
      // An editor's working title of a set says nothing to the learner.
      title: problemGroupTitle(members[0]!.set_title).replace(/^题型组件\s*#\d+$/, ''),
      domain_code: domainCodeOf(members[0]!),
      ...spanOf(numbersOf(members)),
    })),
    ...spanOf(numbersOf(items)),
  };
  return applyExamDocumentTitles(section, items, options);
}

function blocksOf(section: readonly GuideItem[]): Block[] {
  const itemIds = section.map(({ question_item_id }) => question_item_id);
  const pages = section
    .flatMap(({ section_guides = [] }) => section_guides)
    .filter(({ before_item_id }) => itemIds.includes(before_item_id))
    .filter((page, index, all) => all.findIndex(({ id }) => id === page.id) === index);

  const blocks: Block[] = [];
  section.forEach((item, index) => {
    const before = pages.filter(({ before_item_id }) => itemIds.indexOf(before_item_id) === index);
    if (index === 0 || before.length > 0) blocks.push({ items: [], pages: before });
    blocks.at(-1)!.items.push(item);
  });
  return blocks;
}

function sectionsOf({ items, pages }: Block, options: SectionGuideOptions): GuideSection[] {
  if (pages.length === 0) return [generatedSection(items, options)];
  return pages.map(({ id, title, body }) => ({
    key: id,
    title: trimmed(title) || '板块说明',
    intros: body ? [body] : [],
    groups: [],
    ...spanOf(numbersOf(items)),
  }));
}

/** The guide before the current question: the paper's own pages where it has some, else made of its titles. `null` without that question. */
export function buildSectionGuideModel(options: SectionGuideOptions): SectionGuideModel | null {
  const { currentNo, combineSections = false } = options;
  const items = options.items
    .filter(({ question_no }) => Number.isInteger(question_no) && question_no > 0)
    .sort((a, b) => a.question_no - b.question_no);
  const current = items.find(({ question_no }) => question_no === currentNo);
  if (!current) return null;

  const covered = groupedBy(items, guideSectionKey).filter((section) => combineSections || section.includes(current));
  const blocks = covered.flatMap(blocksOf).filter((block) => combineSections || block.items.includes(current));
  const sections = blocks.flatMap((block) => sectionsOf(block, options));

  const title = (): string => {
    if (!combineSections && blocks[0]!.pages.length === 1) return sections[0]!.title;
    if (covered.length === 1) return generatedSection(covered[0]!, options).title;
    return trimmed(options.sectionName) || trimmed(current.section_name);
  };
  const { range, count } = spanOf(blocks.flatMap((block) => numbersOf(block.items)));
  const model = { title: title(), themeKey: resolveGuideFamily(options).family, range, count, sections };
  const scope = combineSections ? 'combined' : guideSectionKey(current);
  const pages = blocks.map((block) => block.pages);
  return { ...model, key: hashGuideKey(JSON.stringify([String(options.sessionId ?? ''), scope, pages, model])) };
}
