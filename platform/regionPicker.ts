import { areaList } from '@vant/area-data';
import type { Messages, PickerOption } from './platform';

// Apart from the other pickers, so that only the page that asks for a region loads their names.

/** Each level, and how many digits of a code name a place of it. */
const levels = [
  { places: areaList.province_list, digits: 2 },
  { places: areaList.city_list, digits: 4 },
  { places: areaList.county_list, digits: 6 },
] as const;

/** A name that is not within the place chosen before it gives way to the first that is. */
function regionColumns(chosen: readonly string[]): PickerOption[][] {
  let within = '';
  return levels.map(({ places, digits }, level) => {
    const offered = Object.entries(places).filter(([code]) => code.startsWith(within));
    const [code = within] = offered.find(([, name]) => name === chosen[level]) ?? offered[0] ?? [];
    within = code.slice(0, digits);
    return offered.map(([, name]) => ({ text: name, value: name }));
  });
}

/** Province, city and district of China by their names; `null` when the person chose nothing. */
export const pickRegion = (
  ui: Pick<Messages, 'pick'>,
  { title, value }: { title: string; value: readonly string[] },
): Promise<string[] | null> => ui.pick({ title, value, columns: regionColumns });
