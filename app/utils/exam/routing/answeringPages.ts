/*
 * Picks the page on which a section or a question is answered. pageForSessionQuestion places a
 * question of a running session by its code alone, while resolveSectionEntry recognises a section
 * by its code, name or address and returns the page together with icon and label. Both share
 * sectionPages and leave reading to readingPageForQuestion. They differ when that finds nothing: a
 * section falls back to the stem page, a question that describes its form gets an empty string.
 */
import type { SectionCode } from '../../../../contract/exam/sections';
import { type NameIn, recordOf, textIn } from '../../records/fields';
import type { ExamFamily } from '../examFamilies';
import { codeOf } from '../questions/itemFields';
import type { QuestionFields } from '../questions/questionFields';
import {
  type ExamMode,
  examModes,
  isSectionKind,
  logicalSectionCode,
  normalizeExamSource,
  normalizeSectionCode,
  ownCodeOf,
  ownNameOf,
  resolveLogicalSection,
  sectionIcon,
  sectionLabels,
} from './examSections';
import { oneOf } from './queryParams';

export const readingRendererPages = Object.freeze({
  fill: '/pages/exam/reading-fill',
  stem: '/pages/exam/reading-stem',
  image: '/pages/exam/reading-image',
} as const);

const { fill, stem, image } = readingRendererPages;

/** Reading and listening have further pages: these are where they go when nothing says otherwise. */
export const sectionPages = {
  vocab: '/pages/exam/doing-vocab',
  grammar: '/pages/exam/doing-grammar',
  listening: '/pages/exam/listen-main',
  reading: stem,
  cloze: '/pages/exam/gaokao-cloze1',
  writing: '/pages/exam/gaokao-essay',
  translation: '/pages/exam/kaoyan-translate',
} as const satisfies Record<SectionCode, string>;

const GAOKAO_LISTENING_PAGE = '/pages/exam/gaokao-listen';

const readingRendererNames: ReadonlyMap<string, string> = new Map([
  ['reading_fill', fill],
  ['reading_stem', stem],
  ['reading_image', image],
]);

const readingInteractionPages: ReadonlyMap<string, string> = new Map([
  ...readingRendererNames,
  ...['fill_blank', 'cloze_fill', 'gap_fill', 'blank', 'cloze_choice'].map((name) => [name, fill] as const),
  ...['choice_single', 'single_choice', 'single', 'radio'].map((name) => [name, stem] as const),
]);

const RENDERER_FIELDS = ['renderer_type', 'renderer', 'layout_type'] as const;

const codesIn = (question: unknown, fields: readonly NameIn<QuestionFields>[]): string[] =>
  fields.map((field) => normalizeSectionCode(recordOf<QuestionFields>(question)[field]));

/** Empty for a question of a form that no reading page can show. */
export function readingPageForQuestion(question: unknown): string {
  const renderers = codesIn(question, RENDERER_FIELDS).filter(Boolean);
  // A renderer that is given settles the matter, known or not. With renderer_type 'foo' and
  // renderer 'reading_image' the second name wins; with 'foo' alone the result is empty and
  // interaction_type is not read.
  if (renderers.length > 0) return renderers.map((name) => readingRendererNames.get(name)).find(Boolean) ?? '';
  const [type = '', interaction] = codesIn(question, ['question_type', 'interaction_type']);
  // The question type may itself be a renderer name, and then goes first. Otherwise it counts only
  // where no interaction type is given, so 'multiple' beside the type 'single' yields an empty
  // string.
  return readingRendererNames.get(type) ?? readingInteractionPages.get(interaction || type) ?? '';
}

/** The page of a question inside a running session, by its code alone; empty when there is none. */
export function pageForSessionQuestion(question: unknown, source: unknown = 'jlpt'): string {
  const kind = logicalSectionCode(textIn(recordOf<QuestionFields>(question), 'section_code', 'sectionCode'));
  if (kind === 'reading') {
    // Without any of these fields the stem page is assumed. With one of them, an unknown form must
    // stay empty instead of landing on a page for another form.
    const described = codesIn(question, [...RENDERER_FIELDS, 'interaction_type', 'question_type']).some(Boolean);
    return described ? readingPageForQuestion(question) : stem;
  }
  if (kind === 'listening' && codeOf(source) === 'gaokao') return GAOKAO_LISTENING_PAGE;
  // 'language_use' is neither an alias nor a key of sectionPages, so it has no page here, though
  // resolveSectionEntry takes it for cloze.
  return isSectionKind(kind) ? sectionPages[kind] : '';
}

/** Where one section of a paper is begun. */
interface ExamSectionEntry {
  source: ExamFamily;
  mode: ExamMode;
  logicalCode: SectionCode;
  sectionCode: string;
  path: string;
  icon: string;
  label: string;
}

function startPage(section: unknown, kind: SectionCode, family: ExamFamily, mode: ExamMode): string {
  if (kind === 'reading') return readingPageForQuestion(section) || stem;
  // Subject mode skips both the intro and the gaokao page. In special mode gaokao listening goes
  // to listen-main, that of the other families to listen-intro.
  if (kind !== 'listening' || mode === 'subject') return sectionPages[kind];
  if (family !== 'gaokao') return '/pages/exam/listen-intro';
  return mode === 'full' ? GAOKAO_LISTENING_PAGE : sectionPages.listening;
}

export function resolveSectionEntry(
  section: unknown,
  source: unknown = 'jlpt',
  wantedMode = 'full',
): ExamSectionEntry | null {
  const family = normalizeExamSource(source);
  // An unknown mode counts as 'full' here; a caller that must refuse one checks it first, as
  // buildSectionStartUrl does.
  const mode = oneOf(examModes, wantedMode) || 'full';
  const kind = resolveLogicalSection(section, family);
  if (!kind) return null;
  return {
    source: family,
    mode,
    logicalCode: kind,
    sectionCode: ownCodeOf(section) || kind,
    path: startPage(section, kind, family, mode),
    icon: sectionIcon(section, family),
    label: ownNameOf(section) || sectionLabels[kind],
  };
}
