/*
 * Turns the text of one good's file into a checked `GoodsSource`, or throws an error that names
 * the good. `readGoods` wraps `readSource`, which takes the fields from the head, the description
 * and the optional sheet from the body, and what is handed over from `benefitOf`. The rule in
 * `isExchangeable` is exported, so that checking and storing a good can share it.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { ItemType } from '../../contract/shop';
import { readHeadAndBody } from '../contentFile';
import { frameNamed } from '../frames/catalog';
import { projectFolder } from '../settings';
import { type CouponType, isCouponType } from './coupons';

/** What a virtual good hands over. */
export type Benefit =
  { kind: 'frame'; frame: string } | { kind: 'sheet'; text: string } | { kind: 'coupon'; type: CouponType };

export interface GoodsSource {
  name: string;
  title: string;
  /** HTML. */
  description: string;
  category: string;
  type: ItemType;
  cover: string;
  priceFen: number;
  originalPriceFen: number;
  points: number;
  badges: string[];
  membersOnly: boolean;
  /** What there is at first: sales and the operator change it. */
  stock: number;
  listedOn: string;
  gives: Benefit | null;
}

/** Goods with a cash price wait for the checkout, and nobody is a member. */
export const isExchangeable = ({ points, priceFen, membersOnly }: GoodsSource): boolean =>
  points > 0 && priceFen === 0 && !membersOnly;

/**
 * An empty text gives null. A known kind with an unfit second word, or `sheet` without a text in
 * the body, falls through to the error.
 */
function benefitOf(gives: string, sheet: string): Benefit | null {
  const [kind = '', which = ''] = gives.split(' ');
  if (!kind) return null;
  if (kind === 'frame' && frameNamed(which).source === 'legacy') return { kind, frame: which };
  if (kind === 'sheet' && sheet) return { kind, text: sheet };
  if (kind === 'coupon' && isCouponType(which)) return { kind, type: which };
  throw new Error(`It cannot give "${gives}".`);
}

function whole(text = '0', factor = 1): number {
  // Rounding repairs the binary fraction: 19.9 times 100 comes out just below 1990. Text that is
  // no number becomes NaN and fails the check below.
  const number = Math.round(Number(text) * factor);
  if (!Number.isSafeInteger(number) || number < 0) throw new Error(`"${text}" is no amount.`);
  return number;
}

function readSource(name: string, text: string): GoodsSource {
  const { head = {}, body = '' } = readHeadAndBody(text) ?? {};
  const { title, category, type, listed = '', cover = '' } = head;
  // A missing day arrives as an empty string, which parses to NaN and is refused here too.
  if (!title || !category || Number.isNaN(Date.parse(listed))) throw new Error('It has no title, category or day.');
  if (type !== 'physical' && type !== 'virtual') throw new Error('Its type is neither physical nor virtual.');
  if (cover && !existsSync(join(projectFolder, 'public', cover))) throw new Error(`There is no picture ${cover}.`);
  // A line of just three dashes parts the description from the sheet; any further part is ignored.
  const [description = '', sheet = ''] = body.split(/^---$/m).map((part) => part.trim());
  const good: GoodsSource = {
    name,
    title,
    description,
    category,
    type,
    cover,
    priceFen: whole(head['price'], 100),
    originalPriceFen: whole(head['was'], 100),
    points: whole(head['points']),
    badges: head['badges']?.split(' ') ?? [],
    membersOnly: head['members'] === 'only',
    stock: whole(head['stock']),
    listedOn: listed,
    gives: benefitOf(head['gives'] ?? '', sheet),
  };
  // Refuses a physical good that gives something and a virtual one that gives nothing, but only
  // where points can buy it. With a cash price, either is accepted.
  if (isExchangeable(good) && (type === 'virtual') !== Boolean(good.gives)) {
    throw new Error('What is bought with points is either shipped or gives something.');
  }
  return good;
}

/** Reads a file of `content/shop/`. */
export function readGoods(name: string, text: string): GoodsSource {
  try {
    return readSource(name, text);
  } catch (cause) {
    throw new Error(`The good ${name}: ${(cause as Error).message}`, { cause });
  }
}
