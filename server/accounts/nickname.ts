import { hasVisibleText } from '../http/visibleText';
import { Refusal } from '../http/refusal';

/** The makers' own name, and the mark of sample learners. */
const RESERVED = /varnelo|^示例[·・•.]/;

/** The nickname as it is kept. Refuses one that cannot be seen or that poses as the editors, also in wide letters or with blanks between. */
export function checkedNickname(typed: string): string {
  if (!hasVisibleText(typed) || /\p{Cc}|\p{Bidi_Control}/u.test(typed.trim()))
    throw new Refusal('昵称包含无效字符，请重新输入');
  const read = [...typed.normalize('NFKC').toLowerCase()].filter(hasVisibleText).join('');
  if (RESERVED.test(read)) throw new Refusal('该昵称不可使用，请换一个');
  return typed.trim();
}
