/*
 * Bounds the page and page size that a list request may ask for, and turns them into a limit and
 * offset.
 */
import { Type } from 'typebox';

const PAGE_SIZE = 20;
const MAX_PAGE_SIZE = 100;

/** Spread into the query schema of every list. */
export const pageQuery = {
  page: Type.Optional(Type.Integer({ minimum: 1, maximum: 1_000_000 })),
  page_size: Type.Optional(Type.Integer({ minimum: 1, maximum: MAX_PAGE_SIZE })),
};

interface PageQuery {
  page?: number;
  page_size?: number;
}

export interface Slice {
  limit: number;
  offset: number;
}

export function sliceOf({ page = 1, page_size: size = PAGE_SIZE }: PageQuery): Slice {
  // Pages count from 1: page 3 of size 20 skips 40 rows.
  return { limit: size, offset: (page - 1) * size };
}
