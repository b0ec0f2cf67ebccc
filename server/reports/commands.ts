/*
 * Lets an operator list reports, search posts, take them down, give them back and close reports.
 * The lists print each post's kind, id and author id, which are the words that removing and
 * restoring ask for. Both of these go through `postOf`, which finds the post in the right state
 * and checks the author before `takeDown` or `giveBack` changes anything. Wrong words end in a
 * thrown error.
 */
import { type Commands, printPage, printRecord, timeText } from '../command';
import { previewOf } from '../community/posts';
import type { House } from '../house';
import { findPosts, hiddenPosts, type Post, type PostKind, postKinds, type PostState, readPost } from './posts';
import { giveBack, takeDown } from './takeDown';

/**
 * Typed words must pass here before `readPost`, which builds its SQL from the kind. A missing word
 * is refused like an unknown one.
 */
function kindOf(word = ''): PostKind {
  const kind = postKinds.find((one) => one === word);
  if (!kind) throw new Error(`The kind is one of: ${postKinds.join(', ')}.`);
  return kind;
}

const named = ({ kind, id }: Post): string => `${kind} ${id}`;

/** What the editors write has the author 0. */
const authorOf = ({ user_id: author, nickname }: Post): string => `${nickname ?? 'the editors'} (${author ?? 0})`;

const described = (post: Post): string => `${authorOf(post)}: ${post.text}  /?open=${post.page}`;

const inShort = (post: Post): string => `${named(post)} by ${authorOf(post)}: ${previewOf(post.text)}`;

/** What is done with a post in each state. */
const commandFor = { shown: 'report remove', hidden: 'report restore' } as const satisfies Record<PostState, string>;

/** The ids of one kind look like those of another, and one wrong digit names somebody else's: the author's id beside them tells. */
function postOf({ db }: House, state: PostState, words: string[]): Post {
  // The id falls back to 0 if it is missing or not a number. The author has no default, so leaving
  // it out never equals a writer and leads to the refusal below.
  const [kind, id = '', author] = words;
  const post = readPost(db, kindOf(kind), Number(id) || 0, state);
  if (!post) throw new Error(`There is no ${kind} ${id} that is ${state === 'shown' ? 'to be seen' : 'taken down'}.`);
  // Matches what `authorOf` prints: 0 where the post has no user.
  const writer = String(post.user_id ?? 0);
  // For note 5 by user 7, `report remove community_note 5` is refused with a preview of the note
  // and ends in `report remove community_note 5 7`, ready to be typed.
  if (author !== writer)
    throw new Error(`That is ${inShort(post)}  To go on: ${commandFor[state]} ${named(post)} ${writer}`);
  return post;
}

export const reportCommands: Commands = {
  'report list': {
    words: '[page]',
    does: 'what learners find wrong, newest first: the reason, who reports it, who wrote it, its text and its page',
    run({ db, reports }, page) {
      printPage(page, (slice) =>
        reports.latest(slice).map(({ target_type: kind, target_id: id, reason, nickname, user_id, createtime }) => {
          const post = readPost(db, kind, id);
          return `${timeText(createtime)}  ${kind} ${id}  ${reason}, says ${nickname} (${user_id})  ${post ? described(post) : ''}`;
        }),
      );
    },
  },
  'report find': {
    words: '<text>',
    does: 'finds what everybody can read, to remove it without a report',
    run({ db }, ...words) {
      // The words arrive separately and are joined by single spaces.
      const text = words.join(' ').trim();
      if (!text) throw new Error('There is no text to find.');
      const found = findPosts(db, text);
      for (const post of found) printRecord(`${named(post)}  ${described(post)}`);
      if (found.length === 0) console.log('Nothing was found.');
    },
  },
  'report remove': {
    words: '<kind> <id> <author>',
    does: 'hides what is named so in one of these lists from others, with its pictures; a team only loses its name. The id of the author stands in brackets behind the name',
    run(house, ...words) {
      // A post that is already hidden is not found in this state, so it cannot be taken down
      // twice.
      const post = postOf(house, 'shown', words);
      takeDown(house, post);
      printRecord(`Taken down: ${inShort(post)}`);
      console.log(`To give it back: ${commandFor.hidden} ${named(post)} ${post.user_id ?? 0}`);
    },
  },
  'report removed': {
    words: '[page]',
    does: 'what is taken down, latest first',
    run({ db }, page) {
      printPage(page, (slice) => hiddenPosts(db, slice).map((post) => `${named(post)}  ${described(post)}`));
    },
  },
  'report restore': {
    words: '<kind> <id> <author>',
    does: 'gives back what was taken down',
    run(house, ...words) {
      const post = postOf(house, 'hidden', words);
      giveBack(house, post);
      printRecord(`Given back: ${inShort(post)}`);
    },
  },
  'report close': {
    words: '<kind> <id>',
    does: 'ends the reports on something that may stay',
    run({ db, reports }, kind, id = '') {
      const post = readPost(db, kindOf(kind), Number(id) || 0);
      // Only a post that is still shown can have its reports closed. Otherwise `close` is not even
      // called, and the message is the same as for a post without reports.
      if (!post || !reports.close(post.kind, post.id)) throw new Error(`Nobody has reported ${kind} ${id}.`);
      printRecord(`Closed: ${inShort(post)}`);
    },
  },
};
