/** Letters to add, to leave out, to change or to swap until one text is the other. */
export function spellingDistance(one: string, other: string): number {
  const [from, to] = [[...one], [...other]];
  let [beforeLast, last]: number[][] = [[], [...from.keys(), from.length]];
  to.forEach((letter, row) => {
    const next = [row + 1];
    from.forEach((typed, column) => {
      let distance = Math.min(next[column]! + 1, last![column + 1]! + 1, last![column]! + Number(typed !== letter));
      const swapped = column > 0 && row > 0 && typed === to[row - 1] && from[column - 1] === letter;
      if (swapped) distance = Math.min(distance, beforeLast![column - 1]! + 1);
      next.push(distance);
    });
    [beforeLast, last] = [last, next];
  });
  return last!.at(-1)!;
}
