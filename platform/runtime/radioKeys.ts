const steps: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

/** The arrows lead from one option of a group to the next, round its ends. They only look: an option of a question is chosen by a key of its own. */
export function moveAmongRadios(event: KeyboardEvent): void {
  const { key, target, defaultPrevented } = event;
  const step = steps[key];
  if (!step || defaultPrevented || !(target instanceof HTMLElement)) return;
  const group = target.closest('[role="radiogroup"]');
  const radios = [...(group?.querySelectorAll<HTMLElement>('[role="radio"]:not([disabled])') ?? [])];
  const at = radios.indexOf(target);
  if (at < 0) return;
  event.preventDefault();
  radios.at((at + step) % radios.length)?.focus();
}
