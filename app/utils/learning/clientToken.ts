/** Sent with every repetition of one request, so that the server makes nothing twice. */
export const newClientToken = (prefix: string): string =>
  `${prefix}_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 12)}`;

export const newDailyClientToken = (): string => newClientToken('daily');

export const newPreparationToken = (): string => newClientToken('classic_prepare');

export const isClientToken = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{8,64}$/.test(value);
