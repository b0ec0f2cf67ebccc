import { Type } from 'typebox';

/** The exam pages pass on what their address held: ids as texts, and empty texts for what they lack. Numbers arrive as texts too. */
export const Loose = Type.String({ maxLength: 200, default: '' });

/** 0 for a value that is absent, and -1, which nothing has, for one that is no whole number. */
export const numberIn = (text: string): number => (/^\d{0,15}$/.test(text.trim()) ? Number(text) : -1);

/** The choice of a filter; empty where it is "all". */
export const chosenIn = (text: string): string => (text === 'all' ? '' : text.trim());

/** The favourites call the fourth family "other". */
export const familyIn = (text: string): string => (text === 'other' ? 'others' : chosenIn(text));
