import type { GuidePage } from '../../../../contract/exam/paper';
import { isRecord } from '../../records/fields';
import { positiveIdParam } from '../routing/queryParams';

/** A page of the guide that the paper itself brings, before one of its items. */
export interface SectionGuide {
  id: string;
  template: 'custom' | 'section_intro';
  before_item_id: number;
  title: string;
  body: string;
}

const MAX_PAGES = 20;
const MAX_TITLE_LENGTH = 120;
const MAX_BODY_LENGTH = 4000;

const CONTROL_CHARACTER = /[\0-\x08\v\f\x0e-\x1f\x7f]/;
const MARKUP = /<\s*(?:\/?\s*[a-z]|[!?])/i;

const isTextUpTo = (value: unknown, length: number): value is string =>
  typeof value === 'string' && [...value].length <= length;

function readPage(entry: unknown): SectionGuide | null {
  if (!isRecord<GuidePage>(entry)) return null;
  const { id, template, title, body } = entry;
  const itemId = Number(positiveIdParam(entry.before_item_id));
  if (typeof id !== 'string' || !/^g_[\w-]{8,64}$/.test(id) || !itemId) return null;
  if (template !== 'custom' && template !== 'section_intro') return null;
  if (!isTextUpTo(title, MAX_TITLE_LENGTH) || !isTextUpTo(body, MAX_BODY_LENGTH)) return null;
  if (CONTROL_CHARACTER.test(title + body) || MARKUP.test(title + body)) return null;
  return { id, template, before_item_id: itemId, title, body };
}

/** All pages or none: without them the guide is generated, which is better than one with a page missing. */
export function normalizeSectionGuides(value: unknown): SectionGuide[] {
  if (!Array.isArray(value) || value.length > MAX_PAGES) return [];
  const pages = value.flatMap((entry) => readPage(entry) ?? []);
  return new Set(pages.map(({ id }) => id)).size === value.length ? pages : [];
}
