import { type Commands, printPage, printRecord, timeText } from '../command';
import { findPosts, type Post, type PostKind, postKinds, readPost } from './posts';
import { takeDown } from './takeDown';

function kindOf(word = ''): PostKind {
  const kind = postKinds.find((one) => one === word);
  if (!kind) throw new Error(`The kind is one of: ${postKinds.join(', ')}.`);
  return kind;
}

const described = ({ text, user_id: author, nickname, page }: Post): string =>
  `${author ? `${nickname} (${author})` : 'the editors'}: ${text}  /?open=${page}`;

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
      const text = words.join(' ').trim();
      if (!text) throw new Error('There is no text to find.');
      const found = findPosts(db, text);
      for (const post of found) printRecord(`${post.kind} ${post.id}  ${described(post)}`);
      if (found.length === 0) console.log('Nothing was found.');
    },
  },
  'report remove': {
    words: '<kind> <id>',
    does: 'takes down what is named so in one of these lists; a team only loses its name',
    async run(house, kind, id = '') {
      await takeDown(house, kindOf(kind), Number(id) || 0);
      console.log('Taken down.');
    },
  },
  'report close': {
    words: '<kind> <id>',
    does: 'ends the reports on something that may stay',
    run({ reports }, kind, id = '') {
      if (!reports.close(kindOf(kind), Number(id) || 0)) throw new Error(`Nobody has reported ${kind} ${id}.`);
      console.log('Closed.');
    },
  },
};
