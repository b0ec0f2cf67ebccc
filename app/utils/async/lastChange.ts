import { platform } from '../../../platform/current';
import { whenAllAnswered } from '../../api/request/request';
import { readToken } from '../login/storedLogin';

interface Change<Value> {
  /** Names what is changed, alike on every page that shows it: "note 12 liked". */
  thing: string;
  from: Value;
  to: Value;
  /** Puts a value on the screen. A row is looked up anew: its list may have been loaded again since the tap. */
  show(value: Value): void;
  /** Answers with what the server has now, if that may differ from what it was told. */
  send(value: Value): Promise<Value | void>;
}

interface Standing {
  wanted: unknown;
  /** As far as the server has said. */
  kept: unknown;
  newest: object;
  answered: Promise<unknown>;
}

const standings = new Map<string, Standing>();

const keyOf = (thing: string): string => `${readToken(platform.storage)} ${thing}`;

/**
 * A change that the learner may follow up with another one at once: a heart, an amount, a setting. It is shown without waiting, and sent when
 * the one before it has been answered; of those that wait only the newest goes. If that one fails, the screen shows what the server has, and
 * the caller hears why. Otherwise the answer is whether this was the last change.
 */
export async function change<Value>({ thing, from, to, show, send }: Change<Value>): Promise<boolean> {
  const key = keyOf(thing);
  const newest = {};
  const standing = standings.get(key) ?? { kept: from, wanted: from, newest, answered: Promise.resolve() };
  standings.set(key, Object.assign(standing, { wanted: to, newest }));
  const isNewest = (): boolean => standing.newest === newest && key === keyOf(thing);
  show(to);

  const sending = standing.answered.then(async () => {
    if (isNewest()) standing.kept = (await send(to)) ?? to;
  });
  standing.answered = sending.catch(() => {});
  try {
    await sending;
    if (!isNewest()) return false;
    void whenAllAnswered().then(() => isNewest() && standings.delete(key));
    return true;
  } catch (error) {
    if (!isNewest()) return false;
    standings.delete(key);
    throw error;
  } finally {
    if (isNewest()) show((standing.wanted = standing.kept) as Value);
  }
}

/** For who reads an answer of the server: it may have been asked for before the learner's last change arrived, and that one counts. */
export function sinceChanged<Value>(thing: string, loaded: Value): Value {
  const standing = standings.get(keyOf(thing));
  return standing ? (standing.wanted as Value) : loaded;
}
