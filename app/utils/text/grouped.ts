/**
 * A number with "," between its thousands. Not by `toLocaleString`: the first call after a start reads the tables of a language, which holds a cheap
 * phone up longer than drawing a page does.
 */
export const grouped = (value: number | string): string =>
  String(value).replace(/^-?\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','));
