/** How a frame is come by: for points on its own page, with an achievement, or as a good of the store. */
export const frameSources = ['catalog', 'achievement', 'legacy'] as const;
export type FrameSource = (typeof frameSources)[number];

/** "none" with id 0 is no frame. */
export interface AvatarFrameSelection {
  source: FrameSource | 'none';
  id: number;
}

export interface WornFrame extends AvatarFrameSelection {
  /** Empty for no frame. */
  image_url: string;
}

export interface FrameRow {
  id: number;
  source: FrameSource;
  title: string;
  image_url: string;
  /** 0 outside the catalogue, as is the price. */
  category_id: number;
  points: number;
  owned: boolean;
  /** 1 while it is on sale. */
  status: 0 | 1;
}

export interface FrameCategory {
  id: number;
  name: string;
}

export interface FrameCatalogAnswer {
  balance: number;
  categories: FrameCategory[];
  items: FrameRow[];
  /** The learner's own frames from outside the catalogue. */
  legacy_items: FrameRow[];
  current: WornFrame;
}

export interface FrameRedeemAnswer {
  owned: true;
  balance: number;
  /** It was owned before, and has cost nothing now. */
  duplicated: boolean;
}
