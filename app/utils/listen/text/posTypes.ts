/*
 * Turns the spellings of a part of speech, in English, Chinese or Japanese, into one of seven
 * types, and gives the label and colours of each. Lookups by colour, tint and label all go through
 * normalizePosType; an unknown value gets the colours of "other" but an empty label.
 */
import type { PosType } from '../../../../contract/listening';
import { textOf } from '../../text/textOf';

/**
 * Forms are parted by single blanks and kept in lower case, because a value is trimmed and lowered
 * before it is looked up.
 */
const writtenForms = {
  noun: 'n noun 名词 名詞 代词 代名词 代名詞 数词 数詞',
  verb: 'v verb 动词 動词 動詞 助动词 助動词 助動詞',
  particle: 'p particle 助词 助詞',
  conjunction: 'conj conjunction 接续词 接続词 接続詞',
  adjective: 'adj adjective a 形容词 形容詞 形容动词 形容動词 形容動詞',
  adverb: 'adv adverb 副词 副詞',
  other: 'o other 标点 標点 符号 記号 感叹词 感嘆詞 叹词',
} as const satisfies Record<PosType, string>;

/**
 * A map has no inherited keys, so a value such as "constructor" finds nothing.
 */
const posTypeAliases = new Map(
  Object.entries(writtenForms).flatMap(([type, forms]) => forms.split(' ').map((form) => [form, type as PosType])),
);

const posTypes = {
  noun: { color: '#ad2e5d', label: '名词', tint: '#fff1f5' },
  verb: { color: '#2f5fb3', label: '动词', tint: '#eff6ff' },
  particle: { color: '#287a4d', label: '助词', tint: '#f0fdf4' },
  conjunction: { color: '#14788c', label: '接续词', tint: '#ecfeff' },
  adjective: { color: '#7545b8', label: '形容词', tint: '#f5f3ff' },
  adverb: { color: '#986413', label: '副词', tint: '#fffbeb' },
  other: { color: '#6b7280', label: '其他', tint: '#f3f4f6' },
} as const satisfies Record<PosType, object>;

/** Empty for a part of speech that is none of the seven. */
export const normalizePosType = (value: unknown): PosType | '' =>
  posTypeAliases.get(textOf(value).trim().toLowerCase()) ?? '';

export const posTypeColor = (value: unknown): string => posTypes[normalizePosType(value) || 'other'].color;

export const posTypeTint = (value: unknown): string => posTypes[normalizePosType(value) || 'other'].tint;

export function posTypeLabel(value: unknown): string {
  const type = normalizePosType(value);
  return type && posTypes[type].label;
}
