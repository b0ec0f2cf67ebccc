import { isListenLevel, type ListenLevel } from '../../contract/listening';
import { type MarkedText, readMarks, splitTranslation } from '../content/notation';

/** Says what is wrong, and where. */
export type Complain = (place: string, message: string) => void;

export interface SourceLine extends MarkedText {
  /** What stands before the colon: a role in a dialogue, a speaker in an article. */
  role: string;
  /** The line has a sound file of its own. */
  alone: boolean;
  cn: string;
  /** In a video: what stands after the last `@` above it. */
  shot: string;
  /** The entry that a word means, by the word as the line writes it: for those that could mean several. */
  meanings: Record<string, string>;
  place: string;
}

/** What stands below one `[kind key]`. */
export interface Block {
  kind: string;
  key: string;
  fields: Record<string, string>;
  lines: SourceLine[];
  keyWords: string[];
  place: string;
}

const HEAD = /^\[([a-z]+) ([a-z][a-z0-9-]*)\]$/;
const FIELD = /^([a-z]+): (.+)$/;
const LINE = /^- (?:([^\s:]+)( alone)?: )?(.+)$/;
const MEANING = /^= (\S+) (\S+)$/;

export function parseBlocks(file: string, source: string, complain: Complain): Block[] {
  const blocks: Block[] = [];
  let shot = '';
  source.split('\n').forEach((raw, index) => {
    const text = raw.trim();
    const place = `${file}:${index + 1}`;
    if (text === '' || text.startsWith('//')) return;
    const [, kind, key] = HEAD.exec(text) ?? [];
    if (kind && key) {
      shot = '';
      return void blocks.push({ kind, key, fields: {}, lines: [], keyWords: [], place });
    }
    const block = blocks.at(-1);
    if (!block) return complain(place, 'a file begins with "[kind key]"');

    const [, name, value] = FIELD.exec(text) ?? [];
    const [, role = '', alone, sentence] = LINE.exec(text) ?? [];
    const [, word, meant] = MEANING.exec(text) ?? [];
    const lineAbove = block.lines.at(-1);
    if (name && value) block.fields[name] = value;
    else if (text.startsWith('@ ')) shot = text.slice(2);
    else if (word && meant && lineAbove) lineAbove.meanings[word] = meant;
    else if (text.startsWith('* ')) block.keyWords.push(...text.slice(2).split(/\s+/));
    else if (!sentence) complain(place, `"${text.slice(0, 12)}" is no field, line or list of key words`);
    else {
      const [jp, cn] = splitTranslation(sentence);
      if (!cn) complain(place, 'the line has no translation');
      block.lines.push({ ...readMarks(jp), role, alone: alone !== undefined, cn, shot, meanings: {}, place });
    }
  });
  return blocks;
}

export function fieldOf({ fields, place }: Block, name: string, complain: Complain): string {
  if (!fields[name]) complain(place, `"${name}:" is missing`);
  return fields[name] ?? '';
}

export function levelOf({ fields: { level }, place }: Block, complain: Complain): ListenLevel {
  if (isListenLevel(level)) return level;
  complain(place, '"level:" is easy, normal or hard');
  return 'easy';
}
