/** How the phone stands while a voice is recorded: the learner also hears what they repeat. */
export interface AudioSessionController {
  /** Looks again where sound goes. */
  refresh(): void;
  /** Puts back what was changed, once. */
  restore(): void;
}
