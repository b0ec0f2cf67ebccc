/*
 * Turns the text of one exam paper into its compiled form and gathers its faults on the way
 * instead of stopping at the first. The text is parsed and the head read, then one SectionCompiler
 * walks sections, sets and items in the order of the file. The head must come first, since its id
 * goes into the ids of all that follows. The walk extends the numbers in `ids` in place, and fills
 * a map from id to line with which later checks point into the file.
 */
import { examTypeOf, examTypes } from '../../../contract/exam/examTypes';
import {
  type CompiledPaper,
  type GuidePage,
  type PaperHead,
  type PaperItem,
  type PaperPicture,
  type PaperSection,
  type PaperSet,
  type ReadingRenderer,
  readingRenderers,
  type Recording,
} from '../../../contract/exam/paper';
import { type SectionCode, sectionCodes } from '../../../contract/exam/sections';
import { sha256 } from '../../../server/sha256';
import type { Script } from '../../speech/recording';
import type { Finding } from '../notation';
import { compileItem } from './item';
import { listeningScriptOf } from './listeningScript';
import { withBracketedReadings } from './marks';
import { choiceLine, compilePassage, compileScript, speakers } from './material';
import {
  type Block,
  columnsOf,
  type Fault,
  faultsInto,
  fieldOf,
  fieldsOf,
  parsePaper,
  type SourcePaper,
  type SourceSection,
  type SourceSet,
} from './notation';
import type { RecordedScript } from './recordingShelf';

/** Each paper numbers what it holds within a range of its own, so that two writers never give the same id. */
const IDS_A_PAPER = 10_000;

const BLANK = /[①-⑳]/g;
const MARK_OF_ORIGIN = 'Varnelo 自编';

interface PaperSource {
  file: string;
  text: string;
  /** The numbers given so far, by name. New ones are added, none is ever taken out. */
  ids: Record<string, number>;
  /** The rendered drawing of this name. */
  picture(name: string): Omit<PaperPicture, 'id'> | undefined;
  /** The sound that was made of this very script. */
  recording(script: Script): RecordedScript | undefined;
}

export interface Compilation {
  file: string;
  paper: CompiledPaper;
  /** Where the section, set or item with this id stands in the file. */
  lines: ReadonlyMap<number, number>;
  findings: Finding[];
}

export function compilePaper(source: PaperSource): Compilation {
  const findings: Finding[] = [];
  const fault = faultsInto(findings, source.file);
  const parsed = parsePaper(source.text, fault);
  const head = headOf(parsed, sha256(source.text), fault);
  const compiler = new SectionCompiler(head, source, fault);
  const sections = parsed.sections.flatMap((section) => compiler.section(section) ?? []);

  const items = sections.flatMap(({ sets }) => sets.flatMap((set) => set.items));
  const total = items.reduce((sum, { points }) => sum + points, 0);
  const stated = fieldOf(parsed, 'total');
  if (items.length === 0) fault(1, 'the paper has no items');
  if (Number(stated?.text) !== total) fault(stated?.line ?? 1, `"total": the points of the items add up to ${total}`);
  return { file: source.file, paper: { ...head, sections }, lines: compiler.lines, findings };
}

function headOf(paper: SourcePaper, digest: string, fault: Fault): PaperHead {
  const read = <Value>(name: string, wanted: string, valueOf: (text: string) => Value | undefined, other: Value) => {
    const field = fieldOf(paper, name);
    const value = valueOf(field?.text ?? '');
    if (value === undefined) fault(field?.line ?? 1, `"${name}" must be ${wanted}`);
    return value ?? other;
  };
  const whole = (name: string, least: number, most: number): number => {
    const within = (value: number) => (Number.isInteger(value) && value >= least && value <= most ? value : undefined);
    return read(name, `a whole number from ${least} to ${most}`, (text) => within(Number(text)), least);
  };
  const typeNamed = (text: string) => examTypes.find(({ level, family }) => (level || family) === text)?.id;
  const ownTitle = (text: string) => (text.includes(MARK_OF_ORIGIN) ? text : undefined);

  return {
    id: whole('id', 1, 9999),
    title: read('title', `a name that says "${MARK_OF_ORIGIN}"`, ownTitle, ''),
    exam_type_id: read('type', 'N1 to N5, gaokao, kaoyan or others', typeNamed, examTypes.length),
    year: whole('year', 1978, 2200),
    month: whole('month', 0, 12),
    source_type: read('source', 'real or mock', (text) => (['real', 'mock'] as const).find((s) => s === text), 'mock'),
    difficulty: whole('difficulty', 1, 5),
    minutes: whole('minutes', 1, 600),
    source_sha256: digest,
  };
}

/** What a set hands on to a "##" without a title after it. */
interface SetDefaults {
  title: string;
  points: number;
  renderer: ReadingRenderer | '';
}

class SectionCompiler {
  readonly lines = new Map<number, number>();

  constructor(
    private readonly head: PaperHead,
    private readonly source: PaperSource,
    private readonly fault: Fault,
  ) {}

  section(source: SourceSection): PaperSection | undefined {
    // Each part may be empty, so the pattern matches any text and `!` holds. A heading of one word
    // leaves the name empty and is refused.
    const [, written = '', name = ''] = /^(\S*)\s*(.*)$/s.exec(source.text)!;
    const code = sectionCodes.find((known) => known === written);
    if (!code || !name) return void this.fault(source.line, `"# code name", with one of ${sectionCodes.join(', ')}`);
    if (source.sets.length === 0) this.fault(source.line, 'the section has no sets');
    const id = this.#claim(`section ${code}`, source.line);

    const points = this.#points(source, 1);
    const twice = this.#twice(source, false);
    let defaults: SetDefaults = { title: '', points, renderer: '' };
    const sets = source.sets.flatMap((set) => {
      // A titled set starts afresh from the section's points; an untitled one takes over what the
      // set before it ended with. In a section of 2 points, a titled set that states 3 passes 3 on
      // to the untitled sets after it, and the next titled one is back at 2. `twice` falls back on
      // the section alone.
      if (set.text) defaults = { title: withBracketedReadings(set.text), points, renderer: '' };
      defaults.points = this.#points(set, defaults.points);
      defaults.renderer = this.#renderer(set, code, defaults.renderer);
      return this.#set(set, code, defaults, this.#twice(set, twice)) ?? [];
    });
    // The guides of the section open its first set, ahead of that set's own. With no set left, the
    // optional chain skips the arguments too, so `sets[0].items` is not read.
    sets[0]?.guides.unshift(...guidesOf(source, 'section_intro', id, sets[0].items));
    return { id, code, name, intro: fieldOf(source, 'intro')?.text ?? '', sets };
  }

  #set(
    source: SourceSet,
    section: SectionCode,
    { title, points, renderer }: SetDefaults,
    twice: boolean,
  ): PaperSet | undefined {
    const { fault } = this;
    if (!source.items[0]) return void fault(source.line, 'the set has no items');
    if (!title) fault(source.line, 'the first set of a section needs a title');
    if (section === 'writing' && !/[小大]作文/.test(title)) fault(source.line, 'the title must say 小作文 or 大作文');
    // Named after its first item: the set keeps its id when its title changes or it moves within
    // the paper, and gets a new one when another item comes first.
    const id = this.#id(`set of ${source.items[0].name}`);
    this.lines.set(id, source.line);

    const passage = compilePassage(source, fault);
    const script = compileScript(source, fault);
    // This must run before the options of heard items join the script below: they would make a set
    // without a script look like one that has it.
    if ((section === 'listening') !== script.length > 0)
      fault(source.line, 'listening sets have a script, no others do');
    if (section === 'listening' && passage.text) fault(source.line, 'a listening set has no passage');

    const pictures = this.#pictures(source, 'picture');
    const figures = this.#pictures(source, 'figure');
    const items = source.items.map((item): PaperItem => {
      const heard = fieldOf(item, 'heard');
      const speaker = speakers[heard?.text ?? ''];
      if (heard && (!speaker || script.length === 0)) fault(heard.line, '"heard" names N, F or M, in a listening set');
      if (speaker) script.push(...item.options.map((option, index) => choiceLine(option, index, speaker, fault)));
      return {
        id: this.#claim(`item ${item.name}`, item.line),
        points: this.#points(item, points),
        ...compileItem(item, section, fault),
        pictures: [...pictures, ...this.#pictures(item, 'picture')],
        figures: [...figures, ...this.#pictures(item, 'figure')],
      };
    });

    if (items.some((item) => item.figures.length > 0) && section !== 'reading' && section !== 'listening') {
      fault(source.line, 'only the reading and listening pages show figures');
    }
    for (const { line, text } of source.passage) {
      // A number is reported once per line, however often it stands there. `match` gives null for
      // a line without any, and a Set of null is empty.
      for (const blank of new Set(text.match(BLANK))) {
        if (!items.some(({ stem }) => stem.text.includes(blank))) fault(line, `no item has ${blank} in its stem`);
      }
    }
    // Pictures and figures of single items do not count here, only those stated for the whole set.
    const shared = passage.text !== '' || script.length + pictures.length + figures.length > 0;
    const guides = guidesOf(source, 'custom', id, items);
    const recording = script.length > 0 ? this.#recording(id, { script, items }, twice) : null;
    return { id, title, renderer, guides, passage, script, recording, shared, items };
  }

  /**
   * Looks the sound up by the whole script, pace and pauses included; without one the result is
   * null, which checkListening reports. The timeline has one entry for each line of the set, at
   * its first hearing: for a dialogue of two lines said twice and then a question, `firstHeard` is
   * 0, 1, 4.
   */
  #recording(id: number, set: Pick<PaperSet, 'script' | 'items'>, twice: boolean): Recording | null {
    const { script, firstHeard } = listeningScriptOf(set, examTypeOf(this.head.exam_type_id), twice);
    const made = this.source.recording(script);
    if (!made) return null;
    const timeline = firstHeard.map((at) => ({ start_ms: made.times[at]!.startMs, end_ms: made.times[at]!.endMs }));
    return { id, file: made.file, sha256: made.sha256, duration_ms: made.durationMs, timeline };
  }

  #twice(block: Block, inherited: boolean): boolean {
    const field = fieldOf(block, 'twice');
    if (field && !['yes', 'no'].includes(field.text)) this.fault(field.line, '"twice" is yes or no');
    return field ? field.text === 'yes' : inherited;
  }

  /**
   * A known name keeps its number and a new one gets the highest plus one. In paper 12, with 40 as
   * the highest so far, a new name gets 41 and the id 120041. The ranges stay apart while a paper
   * has fewer than 10,000 names.
   */
  #id(name: string): number {
    const { ids } = this.source;
    ids[name] ??= Math.max(0, ...Object.values(ids)) + 1;
    return this.head.id * IDS_A_PAPER + ids[name];
  }

  /** The id of what may stand in a paper once only. */
  #claim(name: string, line: number): number {
    const id = this.#id(name);
    const before = this.lines.get(id);
    if (before) this.fault(line, `${name} is used twice, first in line ${before}`);
    else this.lines.set(id, line);
    return id;
  }

  #points(block: Block, inherited: number): number {
    const field = fieldOf(block, 'points');
    if (!field) return inherited;
    // Halves add up without rounding errors.
    if (!/^\d+(\.5)?$/.test(field.text)) this.fault(field.line, '"points" are whole or half numbers');
    // A text that is no number has its fault already; as 0 it keeps the total from becoming NaN.
    return Number(field.text) || 0;
  }

  #renderer(set: SourceSet, section: SectionCode, inherited: ReadingRenderer | ''): ReadingRenderer | '' {
    const field = fieldOf(set, 'renderer');
    const named = readingRenderers.find((renderer) => renderer === field?.text);
    if (field && (!named || section !== 'reading')) {
      this.fault(field.line, `a reading set may name one of ${readingRenderers.join(', ')}`);
    }
    // The inherited value is an empty text until a renderer is chosen, hence `||` before the last
    // resort.
    return section === 'reading' ? (named ?? (inherited || 'reading_stem')) : '';
  }

  /**
   * One drawing may serve many items, so its id is taken without a claim and is the same at each
   * use. A name without a drawing is reported and left out.
   */
  #pictures(block: Block, field: 'picture' | 'figure'): PaperPicture[] {
    return fieldsOf(block, field).flatMap(({ line, text: name }) => {
      const picture = this.source.picture(name);
      if (!picture) this.fault(line, `there is no drawing pictures/${name}.svg`);
      return picture ? { id: this.#id(`picture ${name}`), ...picture } : [];
    });
  }
}

/**
 * The first line of a guide holds the title and may begin the body, which the lines below
 * continue. `items` must not be empty. Ids count from 1 for each owner, as in g_page_120041_1.
 */
const guidesOf = (block: Block, template: GuidePage['template'], ownerId: number, items: PaperItem[]): GuidePage[] =>
  fieldsOf(block, 'guide').map(({ text }, index) => {
    const [first = '', ...more] = text.split('\n');
    const [title = '', ...body] = columnsOf(first);
    const id = `g_page_${ownerId}_${index + 1}`;
    return { id, template, before_item_id: items[0]!.id, title, body: [...body, ...more].join('\n') };
  });
