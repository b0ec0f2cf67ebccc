/*
 * Turns the forms served for a word into rows with a plain and a polite cell. Forms are first read
 * into one shape, then their labels, and if need be their texts, decide between the verb table,
 * the adjective table and no table. With a table, the best matching form is picked for each cell;
 * without one, each form that has a text becomes a row of its own. The label lists in the two
 * tables drive both decisions, so changing a label can change which table a word gets.
 */
import type { InflectedForm } from '../../../contract/japanese/inflection';
import { type FieldsOf, isRecord, wordIn } from '../records/fields';

interface InflectionCell {
  text: string;
  kana: string;
  /** There is no such form: a dash stands in its place. */
  placeholder: boolean;
}

export interface WordInflectionRow {
  key: string;
  type: string;
  plain: InflectionCell;
  polite: InflectionCell;
}

interface InflectionForm {
  /**
   * Position in the served list, counted before unreadable forms are dropped; it makes the keys of
   * single rows unique.
   */
  index: number;
  /** The server named the rule itself; otherwise the form is known by a label only. */
  explicit: boolean;
  /**
   * The label as served, which the tables are matched against; `type` is the wording for display.
   */
  key: string;
  type: string;
  text: string;
  kana: string;
}

interface TableRow {
  key: string;
  type: string;
  /** Labels of the forms that belong here, the best first. */
  plain: readonly string[];
  polite: readonly string[];
}

/**
 * Labels are split at spaces, so a label can't contain one. An empty polite text must become an
 * empty list, since ''.split(' ') would give a list with one empty label.
 */
const row = (key: string, type: string, plain: string, polite = ''): TableRow => ({
  key,
  type,
  plain: plain.split(' '),
  polite: polite ? polite.split(' ') : [],
});

/**
 * The order matters beyond display: `tableFor` takes the first two rows as dictionary form and
 * negative, and the first five must be the ones that adjectives share.
 */
const verbInflectionRows: readonly TableRow[] = [
  row(
    'non-past',
    '非过去',
    '原形 辞书形 辞書形 基本形 非过去 非過去 现在 現在 现在形 現在形',
    'ます形 礼貌形 禮貌形 丁寧形 敬体 敬體 polite',
  ),
  row('negative', '非过去否定', '原形否定形 否定形 非过去否定 非過去否定 否定', 'ません形'),
  row('past', '过去', '过去形 過去形 过去 過去', 'ました形'),
  row('past-negative', '过去否定', '过去否定形 過去否定形 过去否定 過去否定', 'ませんでした形'),
  row('te', 'て形', 'て形'),
  row('volitional', '意志', '意志形 意向形 意志 意向', '意志形敬体 意志形敬體 意向形敬体 意向形敬體'),
  row('potential', '可能', '可能形 可能', '可能形敬体 可能形敬體'),
  row('passive', '被动', '被动形 被動形 被动 被動', '被动形敬体 被动形敬體 被動形敬体 被動形敬體'),
  row('causative', '使役', '使役形 使役', '使役形敬体 使役形敬體'),
  row('desiderative', 'たい形', 'たい形'),
  row('imperative', '命令形', '命令形'),
  row('conditional', 'ば形', 'ば形 条件形 條件形 ば形／假定形 ば形/假定形 ば形／仮定形 ば形/仮定形 假定形 仮定形'),
];

/**
 * The polite labels here occur nowhere in the verb table, so a single one is enough to tell an
 * adjective.
 */
const adjectiveInflectionRows: readonly TableRow[] = [
  row('non-past', '非过去', '原形 基本形 非过去 非過去 现在 現在 现在形 現在形', '原形敬体 原形敬體'),
  row('non-past-negative', '非过去否定', '原形否定形 否定形 非过去否定 非過去否定 否定', '原形否定敬体 原形否定敬體'),
  row('past', '过去', '过去形 過去形 过去 過去', '过去敬体 过去敬體 過去敬体 過去敬體'),
  row(
    'past-negative',
    '过去否定',
    '过去否定形 過去否定形 过去否定 過去否定',
    '过去否定敬体 过去否定敬體 過去否定敬体 過去否定敬體',
  ),
  row('te', 'て形', 'て形'),
];

/** Adjectives have these rows too, so their plain labels don't tell a verb. */
const ROWS_OF_BOTH_KINDS = 5;
/**
 * So ます形, a polite label of the first row, and 可能形, a plain label of the sixth, each prove a verb,
 * while 否定形 proves nothing.
 */
const verbOnlyLabels = new Set(
  verbInflectionRows.flatMap(({ plain, polite }, at) => (at < ROWS_OF_BOTH_KINDS ? polite : [...plain, ...polite])),
);
const adjectiveOnlyLabels = new Set(adjectiveInflectionRows.flatMap(({ polite }) => polite));
const politeLabels = new Set([...verbInflectionRows, ...adjectiveInflectionRows].flatMap(({ polite }) => polite));

/**
 * Changes only what is displayed, not what is matched. A lone 否定形 fits no table and is listed as
 * 非过去否定.
 */
const inflectionTypeAliases: Readonly<Record<string, string>> = {
  现在: '非过去',
  現在: '非过去',
  现在形: '非过去',
  現在形: '非过去',
  否定: '非过去否定',
  否定形: '非过去否定',
  条件形: 'ば形',
  條件形: 'ば形',
};

/** What a form is in general, not which one. */
const unspecificTypes = new Set(['writing', 'inflection', 'derivation', 'alias']);

const noForm: InflectionCell = { text: '—', kana: '', placeholder: true };

/** With the names that older servers have for some fields. */
type FormFields = FieldsOf<InflectedForm, 'form_type' | 'type' | 'name' | 'text' | 'kana'>;

/**
 * The server's rule key beats a label, and `type` or `name` beats `form_type`. A form whose only
 * label is 'inflection' has no key and is dropped. One with kana but no text is kept, because the
 * kana can still help to tell a verb.
 */
function readForm(value: unknown, index: number): InflectionForm | null {
  if (!isRecord(value)) return null;
  const form: FormFields = value;
  const ruleKey = wordIn(form, 'rule_key');
  const formType = wordIn(form, 'form_type');
  const label = wordIn(form, 'type', 'name') || (unspecificTypes.has(formType.toLowerCase()) ? '' : formType);
  const key = ruleKey || label;
  const text = wordIn(form, 'text', 'form_text');
  const kana = wordIn(form, 'kana', 'form_kana');
  if (!key || !(text || kana)) return null;
  return { index, explicit: ruleKey !== '', key, type: inflectionTypeAliases[key] ?? key, text, kana };
}

/**
 * Ranks the forms that carry one of the labels: a rule key first, then the earlier label, then
 * having a text. Full ties keep the served order, as sorting is stable. The filter makes a new
 * array, so sorting leaves the caller's list as it was.
 */
function bestForm(forms: readonly InflectionForm[], labels: readonly string[]): InflectionForm | undefined {
  return forms
    .filter(({ key }) => labels.includes(key))
    .sort(
      (a, b) =>
        Number(b.explicit) - Number(a.explicit) ||
        labels.indexOf(a.key) - labels.indexOf(b.key) ||
        Number(b.text !== '') - Number(a.text !== ''),
    )[0];
}

/**
 * A form with kana but no text, or with a mere dash as its text, also counts as no form.
 */
const cellOf = (form: InflectionForm | undefined): InflectionCell =>
  form && !['', '—', '-'].includes(form.text) ? { text: form.text, kana: form.kana, placeholder: false } : noForm;

/**
 * Last kana of the dictionary form, and what replaces it in the negative.
 */
const godanNegatives = Object.entries({
  う: 'わない',
  く: 'かない',
  ぐ: 'がない',
  す: 'さない',
  つ: 'たない',
  ぬ: 'なない',
  ぶ: 'ばない',
  む: 'まない',
  る: 'らない',
});

/** Whether the two are a verb and its negative: an adjective known by the same labels is not. */
export function isVerbNegativePair(dictionaryForm: string, negativeForm: string): boolean {
  const verb = dictionaryForm.trim();
  const negative = negativeForm.trim();
  if (!verb || !negative) return false;
  // The whole word has to match: 書く loses く, and 書 with かない gives 書かない.
  const changes = ([ending, changed]: readonly [string, string]) =>
    verb.endsWith(ending) && negative === verb.slice(0, -ending.length) + changed;

  const irregular = [['する', 'しない'] as const, ['来る', '来ない'] as const, ['くる', 'こない'] as const];
  // An irregular ending settles the matter, whatever the general rules below would say.
  const rule = irregular.find(([ending]) => verb.endsWith(ending));
  if (rule) return changes(rule);
  // る to ない covers 食べる and 食べない. ある needs its own case because its negative keeps nothing of the
  // stem.
  return changes(['る', 'ない']) || (verb === 'ある' && negative === 'ない') || godanNegatives.some(changes);
}

function tableFor(forms: readonly InflectionForm[]): { kind: string; rows: readonly TableRow[] } | null {
  const verb = { kind: 'verb', rows: verbInflectionRows };
  const adjective = { kind: 'adjective', rows: adjectiveInflectionRows };
  // Verb labels are looked for first, so they win if forms of both kinds are present.
  if (forms.some(({ key }) => verbOnlyLabels.has(key))) return verb;
  if (forms.some(({ key }) => adjectiveOnlyLabels.has(key))) return adjective;

  const [plain, negative] = verbInflectionRows.map((line) => bestForm(forms, line.plain));
  if (plain && negative) {
    // Readings are compared as well, for forms served without a text or whose texts don't match.
    if (isVerbNegativePair(plain.text, negative.text) || isVerbNegativePair(plain.kana, negative.kana)) return verb;
  }
  // Reached by 高い and 高くない: not a verb pair, but two rows are filled. A single shared label is too
  // little to go by, and the forms are then listed singly.
  return adjectiveInflectionRows.filter((line) => bestForm(forms, line.plain)).length >= 2 ? adjective : null;
}

/** The conjugation table of an entry's forms: of a verb, of an adjective, or the forms one by one. */
export function buildInflectionRows(forms: unknown): WordInflectionRow[] {
  // Anything but an array reads as no forms and gives no rows.
  const read = Array.isArray(forms) ? forms.map(readForm).filter((form) => form !== null) : [];
  const table = tableFor(read);
  if (table) {
    // The table is returned in full, with dashes where no form was found.
    return table.rows.map(({ key, type, plain, polite }) => ({
      key: `${table.kind}-${key}`,
      type,
      plain: cellOf(bestForm(read, plain)),
      polite: cellOf(bestForm(read, polite)),
    }));
  }
  // Forms with kana only were kept for choosing a table; here they have nothing to show.
  return read
    .filter(({ text }) => text)
    .map((form) => {
      const isPolite = politeLabels.has(form.key);
      return {
        key: `raw-${form.index}`,
        type: form.type,
        plain: isPolite ? noForm : cellOf(form),
        polite: isPolite ? cellOf(form) : noForm,
      };
    });
}
