import { clamp } from '../../../../contract/arithmetic';

/** The height of the drawer's handle: no bound is ever below it. */
export const HANDLE_HEIGHT_PX = 44;

export interface DrawerWishes {
  minHeight: number;
  defaultHeight: number;
  maxHeight: number;
  /** Kept even where the layout is small. */
  minimumVisibleHeight: number;
  /** The largest share of the viewport. */
  viewportRatio: number;
}

export interface DrawerBounds {
  min: number;
  defaultHeight: number;
  max: number;
}

/** The first that is a height at all; 0 when none is. */
export const firstHeight = (...heights: number[]): number =>
  heights.find((height) => Number.isFinite(height) && height > 0) ?? 0;

export const clampHeight = (height: number, least: number, most: number): number =>
  clamp(Math.round(height || least), least, most);

/** `areaHeight` is that of material and drawer together. Either height is 0 while it is unknown. */
export function drawerBounds(wishes: DrawerWishes, viewportHeight: number, areaHeight: number): DrawerBounds {
  const wishedMin = Math.max(HANDLE_HEIGHT_PX, firstHeight(wishes.minHeight, 180));
  const wishedDefault = firstHeight(wishes.defaultHeight, 360);
  const wishedMax = Math.max(wishedMin, firstHeight(wishes.maxHeight, 460));
  const ratio = clamp(wishes.viewportRatio || 0.58, 0.2, 0.9);
  const minVisible = firstHeight(wishes.minimumVisibleHeight);

  const leftForMaterial = Math.min(minVisible > 0 ? 48 : 120, Math.floor(0.35 * areaHeight));
  const viewportCap = viewportHeight > 0 ? Math.floor(viewportHeight * ratio) : wishedMax;
  const areaCap = areaHeight > 0 ? areaHeight - leftForMaterial : wishedMax;
  const max = Math.max(HANDLE_HEIGHT_PX, Math.min(wishedMax, viewportCap, areaCap));

  // Unasked, the drawer takes no more than it leaves to the material.
  const share = Math.floor(firstHeight(areaHeight / 2, 0.4 * viewportHeight, wishedDefault));
  const ceiling = Math.min(max, Math.max(HANDLE_HEIGHT_PX, share, minVisible));
  const min = Math.min(wishedMin, ceiling);
  return { min, defaultHeight: clampHeight(wishedDefault, min, ceiling), max };
}
