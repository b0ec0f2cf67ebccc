import { existsSync } from 'node:fs';
import { openHouse, type House } from './house';
import { readSettings } from './settings';

interface Command {
  /** What stands behind the name, and what it does. */
  usage: string;
  run(house: House, ...words: string[]): void;
}

/** What a person does who runs this server, while it runs or not: both work on the same database. */
const commands: Record<string, Command> = {
  'support list': {
    usage: '                     messages that nobody has answered yet',
    run({ support }) {
      const open = support.open();
      for (const { id, user_id: userId, nickname, createtime, content, images } of open) {
        const pictures = (JSON.parse(images) as string[]).join(' ');
        printRecord(`${id}  ${timeText(createtime)}  ${nickname} (${userId})  ${[content, pictures].join(' ').trim()}`);
      }
      if (open.length === 0) console.log('Everything is answered.');
    },
  },
  'support answer': {
    usage: '<message> <text>   sends an answer to the learner',
    run({ support }, message, ...text) {
      const content = text.join(' ').trim();
      if (!content) throw new Error('The answer has no text.');
      support.answer(Number(message), content);
      console.log('Sent.');
    },
  },
  'feedback list': {
    usage: '                    what learners wrote about words, questions and the app, newest first',
    run({ feedback }) {
      for (const { id, nickname, type, content, details, createtime } of feedback.latest()) {
        printRecord(`${id}  ${timeText(createtime)}  ${nickname}  ${type}  ${content}  ${details}`);
      }
    },
  },
  'report list': {
    usage: '                      comments, recordings and articles that learners find wrong, newest first',
    run({ reports }) {
      for (const { target_type: type, target_id: id, reason, nickname, createtime } of reports.latest()) {
        printRecord(`${timeText(createtime)}  ${type} ${id}  ${reason}  (${nickname})`);
      }
    },
  },
  'account lock': {
    usage: '<mobile number>      signs an account out and keeps it out',
    run: (house, mobile) => setLocked(house, mobile, true),
  },
  'account unlock': {
    usage: '<mobile number>    lets it in again',
    run: (house, mobile) => setLocked(house, mobile, false),
  },
  'update offer': {
    usage: '<file.wgt> <code> <name> [forced] [notes]   lets installed apps replace themselves',
    run({ appUpdates }, file = '', code, name = '', ...words) {
      const force = words[0] === 'forced';
      appUpdates.offer(file, {
        version_code: Number(code),
        version_name: name,
        release_notes: words.slice(Number(force)).join(' '),
        force_update: Number(force),
      });
      console.log('Offered.');
    },
  },
  'update withdraw': {
    usage: '                  offers no package any more',
    run({ appUpdates }) {
      appUpdates.withdraw();
      console.log('Withdrawn.');
    },
  },
};

function setLocked({ accounts }: House, mobile = '', locked: boolean): void {
  const id = accounts.idOfMobile(mobile);
  if (!id) throw new Error(`There is no account with the number "${mobile}".`);
  accounts.setLocked(id, locked);
  console.log(locked ? 'Locked.' : 'Unlocked.');
}

/** On one line, as it is: what learners write may hold line breaks that feign more records, and codes that steer a terminal. */
const printRecord = (text: string): void => console.log(text.replace(/[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu, ' '));

const timeText = (seconds: number): string => new Date(seconds * 1000).toLocaleString('sv-SE').slice(0, 16);

const [subject = '', action = '', ...words] = process.argv.slice(2);
const command = commands[`${subject} ${action}`];
if (!command) {
  console.error('npm run operator -- …');
  for (const [name, { usage }] of Object.entries(commands)) console.error(`  ${name} ${usage}`);
  process.exitCode = 1;
} else {
  try {
    const settings = readSettings();
    if (!existsSync(settings.dataFolder)) throw new Error(`There is no data folder ${settings.dataFolder} yet.`);
    const house = openHouse(settings);
    command.run(house, ...words);
    house.db.close();
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    process.exitCode = 1;
  }
}
