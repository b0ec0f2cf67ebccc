/** Whatever comes first counts: the work, or what `whenLate` answers or throws at the end of its time. What comes later is ignored. */
export async function withinOr<Result, Late>(
  milliseconds: number,
  work: Promise<Result>,
  whenLate: () => Late,
): Promise<Result | Late> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise((resolve) => (timer = setTimeout(resolve, milliseconds))).then(whenLate);
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}

/** Work that takes longer fails with `timeoutText`. */
export const within = <Result>(milliseconds: number, timeoutText: string, work: Promise<Result>): Promise<Result> =>
  withinOr(milliseconds, work, (): never => {
    throw new Error(timeoutText);
  });
