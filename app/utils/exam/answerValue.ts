/** Whether a question has been answered: the first option, 0, is an answer, a text of blanks is none. */
export const hasAnswerValue = (value: unknown): boolean =>
  value !== undefined && value !== null && String(value).trim() !== '';
