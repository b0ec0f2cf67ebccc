/** Days until the book is learned. One that is finished counts whole, as it may be begun anew. */
export function estimateDays({ total, learned }: { total: number; learned: number }, dailyGoal: number): number {
  if (!dailyGoal || !total) return 0;
  return Math.ceil((total > learned ? total - learned : total) / dailyGoal);
}
