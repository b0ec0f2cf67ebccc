import type { CompiledEntry } from '../../contract/content';
import type { ListenKeyWord, ListenLevel, ListenLine, ListenMaterial } from '../../contract/listening';
import type { Analyse } from '../content/analyser';
import type { Script } from '../speech/recording';
import { isSpeaker, type Speaker } from '../speech/speakers';
import type { Film } from './film/frames';
import { idFor, type Ids } from './ids';
import { type Block, type Complain, fieldOf, type SourceLine } from './notation';
import type { Recorder, Timeline } from './recordings';
import { readLine, type Vocabulary } from './tokens';

export interface Workshop extends Vocabulary {
  analyse: Analyse;
  entry(id: number): CompiledEntry | undefined;
  ids: Ids;
  record: Recorder;
  /** A recorder whose file shows these drawings beside the sound. It also writes the cover. */
  film(drawings: Film, cover: string): Recorder;
  complain: Complain;
}

const paces = { easy: 0.84, normal: 0.93, hard: 1.02 } as const satisfies Record<ListenLevel, number>;

/** A browser tells its position every 250 ms, so a player at double speed stops up to half a second late. */
const LEAST_GAP_MS = 700;
/** A line begins this long before its first sound: a player is silent until its seek is confirmed. */
const RUN_UP_MS = 150;
const PAUSE_MS = LEAST_GAP_MS + RUN_UP_MS + 50;
const LEAD_MS = 300;
const CLIP_TAIL_MS = 400;

/** "whole": one file. "sentences": a file for each line. "none": the app has each line read to it. */
const soundForms = ['whole', 'sentences', 'none'];

/** What dialogues, articles and videos have in common: lines with their words, their sound and their times, and key words. */
export async function compileMaterial(
  block: Block,
  { id, level, cover }: Pick<ListenMaterial, 'id' | 'level' | 'cover'>,
  workshop: Workshop,
): Promise<ListenMaterial> {
  const { complain, record } = workshop;
  const form = block.fields['sound'] ?? 'whole';
  if (!soundForms.includes(form)) complain(block.place, `"sound:" is one of ${soundForms.join(', ')}`);
  if (block.lines.length === 0) complain(block.place, 'it has no lines');

  const lines = compileLines(block, workshop);
  const script: Script = {
    lines: block.lines.map((line, at) => ({
      speaker: speakerOf(block, line, complain),
      text: lines[at]!.spoken,
      pauseMs: PAUSE_MS,
    })),
    pace: paces[level],
    leadMs: LEAD_MS,
  };
  const whole = await record(block.key, script, form === 'whole');
  for (const [at, line] of lines.entries()) {
    const time = whole.times[at]!;
    line.start_ms = time.startMs - RUN_UP_MS;
    line.end_ms = time.endMs;
    if (form !== 'sentences' && !block.lines[at]!.alone) continue;
    const clip = { ...script, lines: [{ ...script.lines[at]!, pauseMs: CLIP_TAIL_MS }], leadMs: RUN_UP_MS };
    line.sound = (await record(block.key, clip, true)).file;
  }
  checkTimes(block, lines, whole, complain);

  return {
    id,
    title: fieldOf(block, 'title', complain),
    about: fieldOf(block, 'about', complain),
    level,
    cover,
    sound: whole.file,
    duration_ms: whole.durationMs,
    lines,
    vocab: block.keyWords.flatMap((name) => keyWord(name, block, lines, workshop) ?? []),
  };
}

function compileLines(block: Block, workshop: Workshop): ListenLine[] {
  const { analyse, complain, ids } = workshop;
  return block.lines.map((line, at) => {
    const read = readLine(line, analyse(line.text), workshop);
    if (typeof read === 'string') complain(line.place, read);
    const { unknown = [], words = [], kana = '', romaji = '', spoken = '' } = typeof read === 'string' ? {} : read;
    for (const word of unknown) complain(line.place, `${word} has no entry in the dictionary`);
    const repeats = block.lines.slice(0, at).filter(({ text }) => text === line.text).length;
    return {
      id: idFor(ids, 'line', `${block.key} ${line.text}${'+'.repeat(repeats)}`),
      role: block.fields['cast'] ? line.role : '',
      jp: line.text,
      cn: line.cn,
      kana,
      romaji,
      words,
      start_ms: 0,
      end_ms: 0,
      spoken,
      sound: '',
    };
  });
}

/** With a `cast`, the speaker of the line's role; without, the one that the line or the block names. */
function speakerOf({ fields }: Block, { role, place }: SourceLine, complain: Complain): Speaker {
  const cast = fields['cast']?.split(',').map((part) => part.trim().split(' '));
  const name = cast ? cast.find(([played]) => played === role)?.[1] : role || (fields['speaker'] ?? 'narrator');
  if (name && isSpeaker(name)) return name;
  complain(place, `"${role}" is spoken by nobody: speakers are narrator, woman and man`);
  return 'narrator';
}

function checkTimes({ place }: Block, lines: ListenLine[], { durationMs }: Timeline, complain: Complain): void {
  lines.forEach(({ jp, end_ms }, at) => {
    const next = lines[at + 1];
    if (next && next.start_ms - end_ms < LEAST_GAP_MS) complain(place, `"${jp}" is too close to the next line`);
    if (end_ms > durationMs) complain(place, `"${jp}" ends after its sound`);
  });
}

function keyWord(name: string, { place }: Block, lines: ListenLine[], workshop: Workshop): ListenKeyWord | undefined {
  for (const line of lines) {
    const id = workshop.lexicon
      .named(name)
      .map(workshop.idOf)
      .find((candidate) => line.words.some(({ entry_id }) => entry_id === candidate));
    const entry = id === undefined ? undefined : workshop.entry(id);
    if (!entry) continue;
    const { pos, senses } = entry.pos_list[0]!;
    const { headword: text, kana: furi, romaji: roma } = entry;
    return { entry_id: entry.id, line_id: line.id, text, furi, roma, pos, cn: senses[0]!.zh_gloss };
  }
  workshop.complain(place, `the key word ${name} is no entry, or stands in no line`);
  return undefined;
}
