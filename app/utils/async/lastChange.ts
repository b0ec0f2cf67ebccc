import { reactive } from 'vue';
import { platform } from '../../../platform/current';
import { whenAllAnswered } from '../../api/request/request';
import { readToken } from '../login/storedLogin';

interface Change<Fields> {
  /** Names what is changed, alike on every page that shows it: "note 12 liked". */
  thing: string;
  /** What the screen shows it by. A form, which is sent as a whole, has none: what is typed next must stay. */
  row?: NoInfer<Fields>;
  to: Fields;
  /** Answers with what the server has now, if that may differ from what it was told. */
  send(to: Fields): Promise<Partial<Fields> | void>;
}

interface Standing {
  rows: Set<object>;
  wanted: object;
  /** As far as the server has said. */
  kept: object;
  newest?: object;
  answered: Promise<unknown>;
}

const standings = new Map<string, Standing>();

const keyOf = (thing: string): string => `${readToken(platform.storage)} ${thing}`;

function show({ rows, wanted }: Standing): void {
  for (const row of rows) Object.assign(row, wanted);
}

/**
 * A change that the learner may follow up with another one at once: a heart, an amount, a setting. It is shown without waiting, and sent when
 * the one before it has been answered; of those that wait only the newest goes. If that one fails, the screen shows what the server has, and
 * the caller hears why. Otherwise the answer is whether this was the last change.
 */
export async function change<Fields extends object>({ thing, to, row = to, send }: Change<Fields>): Promise<boolean> {
  const key = keyOf(thing);
  const before = Object.fromEntries(Object.keys(to).map((name) => [name, row[name as keyof Fields]]));
  const standing: Standing = standings.get(key) ?? {
    rows: new Set(),
    wanted: to,
    kept: before,
    answered: Promise.resolve(),
  };
  standings.set(key, Object.assign(standing, { wanted: to, newest: to }));
  const isNewest = (): boolean => standing.newest === to && key === keyOf(thing);
  standing.rows.add(row);
  show(standing);

  const sending = standing.answered.then(async () => {
    if (isNewest()) standing.kept = { ...to, ...(await send(to)) };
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
    // Also when somebody else has logged in: then it was not sent.
    if (standing.newest === to) {
      standing.wanted = standing.kept;
      show(standing);
    }
  }
}

/** For who reads an answer of the server: it may have been asked for before the learner's last change arrived, and that one counts. */
export function sinceChanged<Row extends object>(thing: string, loaded: Row): Row {
  const standing = standings.get(keyOf(thing));
  if (!standing) return loaded;
  // As the page will hold it: whatever becomes of the change is shown there, too.
  const row = reactive(loaded) as Row;
  standing.rows.add(row);
  return Object.assign(row, standing.wanted);
}

/** For who asks for what follows from a thing: ends when the last change of it has been answered. */
export const whenChanged = async (thing: string): Promise<void> => void (await standings.get(keyOf(thing))?.answered);
