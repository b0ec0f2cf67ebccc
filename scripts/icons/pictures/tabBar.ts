/*
 * Draws the icons of the tab bar, each in a resting and a chosen state, as line drawings on a
 * plane of 24 by 24. `drawTab` turns a drawing into SVG in a given colour, `tab` picks that colour
 * and wraps the result as a picture, and the list at the end pairs the two states with their file
 * names.
 */
import { brand } from '../palette';
import type { Picture } from '../picture';

/** `body` takes the tint of the chosen tab, `strokes` are lines only. */
interface TabDrawing {
  /**
   * Used twice when chosen, as tint and as outline, so its elements carry no fill or stroke of
   * their own: they inherit both from the group around them.
   */
  body: string;
  strokes: string;
}

/**
 * The grey of a tab that is not chosen; the chosen one takes `brand`.
 */
const RESTING = '#6b7280';

/**
 * `satisfies` checks each drawing but keeps the exact keys, so `newspaper` can be taken out by
 * name below.
 */
export const tabDrawings = {
  search: { body: '<circle cx="10.8" cy="10.8" r="7.1"/>', strokes: '<path d="M16.1 16.1l4.6 4.6"/>' },
  layers: {
    body: '<path d="M11 3.7a2.2 2.2 0 0 1 2 0l6.7 3.4c.9.46.9 1.74 0 2.2L13 12.7a2.2 2.2 0 0 1-2 0L4.3 9.3c-.9-.46-.9-1.74 0-2.2z"/>',
    strokes: '<path d="M3.7 12.7l7.3 3.7a2.2 2.2 0 0 0 2 0l7.3-3.7M3.7 16.7l7.3 3.7a2.2 2.2 0 0 0 2 0l7.3-3.7"/>',
  },
  edit: {
    body: '<path d="M12.5 4.2H6.7a2.8 2.8 0 0 0-2.8 2.8v10.3a2.8 2.8 0 0 0 2.8 2.8H17a2.8 2.8 0 0 0 2.8-2.8v-5.8"/>',
    strokes: '<path d="M17.7 3.7a1.87 1.87 0 0 1 2.64 2.64l-7.9 7.9-3.5.86.86-3.5z"/>',
  },
  headphones: {
    body: '<rect x="3.4" y="13" width="4.6" height="7.3" rx="2.1"/><rect x="16" y="13" width="4.6" height="7.3" rx="2.1"/>',
    strokes: '<path d="M3.4 15.5v-3.1a8.6 8.6 0 0 1 17.2 0v3.1"/>',
  },
  newspaper: {
    body: '<path d="M16.8 17.6V5.9a1.8 1.8 0 0 0-1.8-1.8H5.1a1.8 1.8 0 0 0-1.8 1.8v11.4a2.6 2.6 0 0 0 2.6 2.6h12.5"/>',
    strokes: '<path d="M16.8 9h2.3a1.6 1.6 0 0 1 1.6 1.6v6.9a2 2 0 0 1-3.9.1M7 8.4h6.2M7 12h6.2M7 15.6h3.6"/>',
  },
} satisfies Record<string, TabDrawing>;

export function drawTab({ body, strokes }: TabDrawing, colour: string, chosen: boolean): string {
  // The tint lies beneath the outline. An open path, such as the body of `edit`, is filled as if a
  // straight line closed it, while its outline stays open.
  const tint = chosen ? `<g fill="${colour}" fill-opacity=".2">${body}</g>` : '';
  return `${tint}<g fill="none" stroke="${colour}" stroke-width="1.9" stroke-linecap="round" stroke-linejoin="round">${body}${strokes}</g>`;
}

function tab(path: string, drawing: TabDrawing, chosen: boolean): Picture {
  const shapes = drawTab(drawing, chosen ? brand : RESTING, chosen);
  // No `share` here: the view is shown as it stands, so all icons keep the same scale and line
  // weight. At 4 pixels a unit, a stroke of 1.9 is 7.6 pixels wide.
  return { path: `static/${path}.png`, width: 96, height: 96, shapes, view: [0, 0, 24, 24] };
}

/**
 * The newspaper goes to another folder under other names, so it is kept out of the loop that adds
 * `_active`.
 */
const { newspaper, ...others } = tabDrawings;

export const tabBar: Picture[] = [
  ...Object.entries(others).flatMap(([name, drawing]) => [
    tab(`tabbar/${name}`, drawing, false),
    tab(`tabbar/${name}_active`, drawing, true),
  ]),
  tab('icons/newspaper_gray', newspaper, false),
  tab('icons/newspaper_green', newspaper, true),
];
