/** The step after this one; the first after the last, and after one that is none of them. */
export const nextStep = <Step>(steps: readonly Step[], current: Step): Step =>
  steps[(steps.indexOf(current) + 1) % steps.length]!;
