import type { SupportMessage } from '../../../../contract/support';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type FieldsOf, recordsOf, textIn } from '../../../utils/records/fields';
import { finite } from '../../../utils/records/numbers';
import { serverTime } from '../../../utils/time/studyDay';

/** One bubble. */
export interface SupportChatRow {
  role: 'user' | 'bot';
  /** Of the learner's message: the row itself, or the one that it answers. */
  requestId: string;
  text: string;
  time: number;
  image?: string;
  name?: string;
  /** Only while the server has not confirmed the message. */
  unsent?: UnsentMessage;
}

interface UnsentMessage {
  failed: boolean;
  questionId?: number;
  attachmentIds: number[];
}

export const sortChatRows = (rows: SupportChatRow[]): SupportChatRow[] => [...rows].sort((a, b) => a.time - b.time);

type MessageFields = FieldsOf<SupportMessage, 'replytime'>;

/** The automatic answer to a message, and what the staff wrote. Older messages hold one or the other in `reply`. */
export function answerRows(message: MessageFields): SupportChatRow[] {
  const row = (name: string, text: string, time: unknown): SupportChatRow => ({
    role: 'bot',
    requestId: textIn(message, 'request_id'),
    name,
    text,
    time: finite(time),
  });
  const { auto_reply: autoReply, createtime, replytime } = message;
  const reply = textIn(message, 'reply');
  const isReplied = message.status === 'replied';
  const automatic = typeof autoReply === 'string' ? autoReply : !isReplied && reply;
  const staff = recordsOf<SupportMessage['replies'][number]>(message.replies).map((one) =>
    row('客服回复', textIn(one, 'content'), one.time),
  );
  if (staff.length === 0 && isReplied && reply) staff.push(row('客服回复', reply, finite(replytime) || createtime));
  return automatic ? [row('智能客服', automatic, createtime), ...staff] : staff;
}

function messageRow(message: MessageFields): SupportChatRow {
  const [image]: unknown[] = Array.isArray(message.images) ? message.images : [];
  return {
    role: 'user',
    requestId: textIn(message, 'request_id'),
    text: textIn(message, 'content'),
    image: typeof image === 'string' ? mediaUrl(image) : '',
    time: finite(message.createtime),
  };
}

/** `messages` come newest first. */
const rowsOf = (messages: readonly MessageFields[]): SupportChatRow[] =>
  [...messages].reverse().flatMap((message) => [messageRow(message), ...answerRows(message)]);

/** The server's copy of a message takes the place of the rows that were shown for it. */
export function withLatest(shown: readonly SupportChatRow[], messages: readonly MessageFields[]): SupportChatRow[] {
  const arrived = new Set(messages.map((message) => textIn(message, 'request_id')).filter(Boolean));
  return sortChatRows([...shown.filter(({ requestId }) => !arrived.has(requestId)), ...rowsOf(messages)]);
}

/** Pages shift as new messages arrive: an older page may repeat some that are shown. */
export function withOlder(shown: readonly SupportChatRow[], messages: readonly MessageFields[]): SupportChatRow[] {
  const known = new Set(shown.map(({ requestId }) => requestId).filter(Boolean));
  const unknown = messages.filter((message) => !known.has(textIn(message, 'request_id')));
  return sortChatRows([...rowsOf(unknown), ...shown]);
}

/** What outlasts a reload: the learner's words that may never have arrived. */
export const unsentRows = (shown: readonly SupportChatRow[]): SupportChatRow[] =>
  shown.flatMap((row) => (row.unsent ? [{ ...row, unsent: { ...row.unsent, failed: true } }] : []));

export const newMessageRow = (
  { text = '', image = '' },
  { questionId, attachmentIds = [] }: Partial<UnsentMessage> = {},
): SupportChatRow => ({
  role: 'user',
  requestId: `support_${Date.now()}_${Math.random().toString(36).slice(2)}`,
  text,
  image,
  time: Math.floor(serverTime() / 1000),
  unsent: { failed: false, questionId, attachmentIds },
});
