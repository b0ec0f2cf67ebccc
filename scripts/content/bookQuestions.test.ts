/*
 * Makes exercise sessions for the books in the database, passes each to the app's own queue
 * reader, and searches the wrong options for any that would be right as well. Two indexes over the
 * dictionary, one by spelling and one by meaning, supply the answers that count as right. Findings
 * are gathered and judged at the end.
 */
import { expect, it } from 'vitest';
import { readQueue } from '../../app/pages/learn/exercise/validateQueue';
import type { CompiledEntry } from '../../contract/content';
import { formsOf } from '../../contract/japanese/inflection';
import { MAX_EXERCISE_WORDS, type QuestionType, questionTypes } from '../../contract/vocabulary/exercise';
import type { Turn } from '../../server/learning/exercise/queues';
import { testServer } from '../../server/testing';

const glossesOf = ({ pos_list: parts }: CompiledEntry): string[] =>
  parts.flatMap(({ senses }) => senses.map((sense) => sense.zh_gloss));

/**
 * From a text to all the entries that have it.
 */
type ByText = Map<string, CompiledEntry[]>;

/** What the dictionary itself would take for a right answer: its synonyms, and words that sound or are written the same. */
function alsoRight(entry: CompiledEntry, { type }: Turn, spelled: ByText, meant: ByText): string[] {
  // Also finds entries that are written otherwise but read this way, as headwords and kana share
  // one index.
  const alike = (text: string): CompiledEntry[] => spelled.get(text) ?? [];
  // The headword alone may lead to several entries; the id keeps the one that the relation means.
  const near = entry.related
    .filter((relation) => relation.relation_type === 'near')
    .flatMap((relation) => alike(relation.related_headword).filter(({ id }) => id === relation.related_entry_id));
  // The word itself is among these, since its own glosses lead back to it.
  const sameMeaning = [...near, ...glossesOf(entry).flatMap((gloss) => meant.get(gloss) ?? [])];
  // The options are Chinese here. Words that sound alike count too: for はし the glosses of both 橋
  // and 箸 would be right.
  if (type === 'ja_zh' || type === 'dictation') return [...sameMeaning, ...alike(entry.kana)].flatMap(glossesOf);
  if (type === 'zh_ja') return sameMeaning.map(({ kana }) => kana);
  // All readings of every entry found under this headword, not just the first.
  if (type === 'kanji_kana') return alike(entry.headword).flatMap(({ pos_list }) => pos_list.map(({ kana }) => kana));
  if (type === 'kana_kanji') return alike(entry.kana).map(({ headword }) => headword);
  // For the types that remain, the inflected forms of a synonym count beside its headword, formed
  // from its first part of speech.
  return sameMeaning.flatMap((word) => [
    word.headword,
    ...formsOf(word.headword, word.pos_list[0]!).map((form) => form.form_text),
  ]);
}

it('asks every word of every book in a queue that the app takes, with one right option each', async () => {
  const { house, learner } = await testServer({ shipped: true });
  const asker = { userId: learner().id, origin: 'https://varnelo.example' };
  const entries = new Map(house.dictionary.allHits().map(({ id }) => [id, house.dictionary.entry(id)!]));
  // Apart, for 床 is a floor in Japanese and a bed in Chinese.
  const spelled: ByText = new Map();
  const meant: ByText = new Map();
  for (const entry of entries.values()) {
    // A set, since a word written in kana has the same headword and reading and would be listed
    // twice.
    for (const text of new Set([entry.headword, entry.kana])) spelled.set(text, [...(spelled.get(text) ?? []), entry]);
    for (const text of new Set(glossesOf(entry))) meant.set(text, [...(meant.get(text) ?? []), entry]);
  }

  const doubtful: string[] = [];
  const askedKinds = new Set<QuestionType>();
  const books = house.db.prepare<[], number>('SELECT id FROM workbook').pluck().all();
  for (const book of books) {
    const words = house.workbooks.words(book);
    while (words.length > 0) {
      // `splice` takes the words out of the list, which ends the loop. The token is built from
      // what is left: with 120 words and batches of 50 it would end in 70, 20 and 0, so no two
      // sessions of a book share one.
      const scope = { workbook_id: book, entry_ids: words.splice(0, MAX_EXERCISE_WORDS), source: 'classic' };
      const token = `book_${book}_${words.length}`;
      const session = house.exercises.create(asker, token, {
        ...scope,
        chapter_id: 0,
        task_id: 0,
        restart_generation: 0,
      });
      // The result is not used: a queue the app refuses can fail the test here only by throwing.
      // Ids go in as strings, and no chapter is an empty string where the server was given 0.
      readQueue({ ...session }, { ...scope, workbook_id: String(book), chapter_id: '', client_token: token });

      for (const turn of house.exerciseSessions.get(asker.userId, session.session_id).queue) {
        askedKinds.add(turn.type);
        const { prompt, options, correct } = turn.question;
        // The right answer is a letter that stands for a place: with C, the options at 0, 1 and 3
        // are the wrong ones.
        const wrong = options.filter((_, at) => 'ABCD'[at] !== correct);
        const right = alsoRight(entries.get(turn.entryId)!, turn, spelled, meant);
        doubtful.push(...wrong.filter((text) => right.includes(text)).map((text) => `${turn.type} ${prompt}: ${text}`));
      }
    }
  }
  // Guards against a run that finds nothing doubtful because some type of question was never
  // asked.
  expect([...askedKinds].sort()).toEqual([...questionTypes].sort());
  // Compared as a list, so a failure shows the doubtful options with their prompts.
  expect(doubtful).toEqual([]);
});
