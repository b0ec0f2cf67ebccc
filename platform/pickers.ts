import type { Messages, PickerOption } from './platform';

/** The usual wheels of a phone. Each answers `null` when the person chose nothing. */

type Ui = Pick<Messages, 'pick'>;

const FIRST_YEAR = 1900;

function numbers(first: number, last: number, unit = ''): PickerOption[] {
  return Array.from({ length: last - first + 1 }, (_, at) => {
    const value = String(first + at).padStart(2, '0');
    return { value, text: value + unit };
  });
}

/** Answers with the position of the chosen item. */
export async function pickFromList(
  ui: Ui,
  { title, items, index = 0 }: { title: string; items: readonly string[]; index?: number },
): Promise<number | null> {
  const options = items.map((text, at) => ({ text, value: String(at) }));
  const chosen = await ui.pick({ title, value: [String(index)], columns: () => [options] });
  return chosen && Number(chosen[0]);
}

/** Times are written `07:30`. */
export async function pickTime(ui: Ui, { title, value }: { title: string; value: string }): Promise<string | null> {
  const chosen = await ui.pick({ title, value: value.split(':'), columns: () => [numbers(0, 23), numbers(0, 59)] });
  return chosen && chosen.join(':');
}

/** Dates are written `2000-01-31`; `last` is the latest that can be chosen. */
export async function pickDate(
  ui: Ui,
  { title, value, last }: { title: string; value: string; last: string },
): Promise<string | null> {
  const [lastYear = FIRST_YEAR, lastMonth = 12, lastDay = 31] = last.split('-').map(Number);
  const columns = (chosen: readonly string[]): PickerOption[][] => {
    const year = Math.min(Number(chosen[0]), lastYear);
    const months = year === lastYear ? lastMonth : 12;
    const month = Math.min(Number(chosen[1]), months);
    const days = year === lastYear && month === lastMonth ? lastDay : new Date(year, month, 0).getDate();
    return [numbers(FIRST_YEAR, lastYear, '年'), numbers(1, months, '月'), numbers(1, days, '日')];
  };
  const chosen = await ui.pick({ title, value: value.split('-'), columns });
  return chosen && chosen.join('-');
}

/** Where the wheels come to rest: a value that its wheel doesn't have gives way to the first one behind it, or to the last. */
export function settleWheels(columns: (chosen: readonly string[]) => PickerOption[][], wanted: readonly string[]) {
  const chosen = [...wanted];
  for (let wheel = 0; wheel < columns(chosen).length; wheel++) {
    const options = columns(chosen)[wheel] ?? [];
    const value = chosen[wheel] ?? '';
    const isThere = options.some((option) => option.value === value);
    if (!isThere) chosen[wheel] = (options.find((option) => option.value > value) ?? options.at(-1))?.value ?? '';
  }
  return chosen;
}
