/*
 * Fills a fresh install with the comments, replies, recordings and likes of its sample learners,
 * read from a content file. Each voice names its speaker by person id, which the sample crowd
 * turns into a user id, and its word by a written name that is looked up in the dictionary.
 * Published articles get likes and views drawn from their names, so these need no content of their
 * own.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY_SECONDS } from '../../contract/businessDate';
import type { DictionaryHitRecord } from '../../contract/dictionary';
import { seconds } from '../clock';
import { inTransaction } from '../database/database';
import type { House } from '../house';
import { projectFolder } from '../settings';
import { chance } from './practice';
import { sampleCrowd } from './sampleCrowd';

interface Voice {
  /** Id of a person of `content/people.json`. */
  by: number;
  /**
   * May be a fraction: 0.5 is twelve hours ago.
   */
  daysAgo: number;
  /** How many of the others like it. */
  likes?: number;
}

interface Words extends Voice {
  text: string;
  /**
   * Person id of whoever is answered, turned into a user id when the comment is added.
   */
  to?: number;
  replies?: Words[];
}

/** What sample learners have said about an entry, which is named like `猫【ねこ】`. */
interface WordVoices {
  entry: string;
  comments?: Words[];
  recordings?: Voice[];
}

export const readVoices = (): WordVoices[] =>
  JSON.parse(readFileSync(join(projectFolder, 'content/voices.json'), 'utf8')) as WordVoices[];

/** `猫【ねこ】`, or `くれる` for a word without kanji. */
export function entryNamed(dictionary: House['dictionary'], name: string): DictionaryHitRecord | undefined {
  // `猫【ねこ】` gives 猫 and ねこ. `くれる` does not match, so both parts fall back to the whole name.
  const [, headword = name, kana = name] = /^(.+)【(.+)】$/.exec(name) ?? [];
  return dictionary.named(headword, kana);
}

/** Lets the sample learners comment, reply, like, record and read, once an install. They must be settled, and all content read. */
export function settleVoices({ db, clock, dictionary, comments, pronunciations }: House, voices: WordVoices[]): void {
  // A single comment by any sample learner counts as proof that all this was done before.
  const spoken = db.prepare('SELECT 1 FROM word_comment WHERE user_id IN (SELECT user_id FROM sample_learner) LIMIT 1');
  if (spoken.get()) return;

  const { users, editors, like } = sampleCrowd(db);
  const timeOf = ({ daysAgo }: Voice): number => seconds(clock) - Math.round(daysAgo * DAY_SECONDS);

  // All or nothing: if a run broke off after its first comment, the check above would take the
  // rest for done.
  inTransaction(db, () => {
    for (const { entry: name, comments: said = [], recordings = [] } of voices) {
      const entry = entryNamed(dictionary, name);
      // A word that the dictionary lacks is left out together with its comments and recordings.
      if (!entry) continue;
      // A comment is added before its replies because they need its id as their parent; replies
      // may nest to any depth.
      const say = (words: Words, parentId?: number): void => {
        const id = comments.add({
          entryId: entry.id,
          userId: users.get(words.by)!,
          parentId,
          replyTo: words.to && users.get(words.to),
          content: words.text,
          official: editors.has(words.by),
          createtime: timeOf(words),
        });
        like('word_comment_like', id, words);
        for (const reply of words.replies ?? []) say(reply, id);
      };
      for (const words of said) say(words);
      for (const recording of recordings) {
        // No sound is stored: the recording's path asks the speech route for the word's kana.
        const query = new URLSearchParams({ text: entry.kana, entry_id: String(entry.id) });
        const id = pronunciations.add({
          entryId: entry.id,
          userId: users.get(recording.by)!,
          audioPath: `/api/speech/word?${query}`,
          createtime: timeOf(recording),
        });
        like('pronunciation_like', id, recording);
      }
    }

    const articles = db.prepare<[number], { id: number; name: string }>(
      'SELECT id, name FROM article WHERE publish_time <= ?',
    );
    for (const { id, name } of articles.all(seconds(clock))) {
      // With 20 learners besides the editors, a chance of 0.5 gives 10 likes, and there can never
      // be more likes than learners to give them.
      const likes = Math.round(chance(name, 'likes') * (users.size - editors.size));
      // No article has a speaker to leave out, and 0 serves for that as long as no person has this
      // id.
      like('article_like', id, { by: 0, likes });
      // Views are the likes plus 0 to 90 more, so an article never shows fewer readers than likes.
      db.prepare('UPDATE article SET view_count = ? WHERE id = ?').run(likes + Math.round(chance(name) * 90), id);
    }
  });
}
