/** The one audio session that an app has on iOS. Every change throws when the system refuses it. */
export interface IosAudioSession {
  category(): string;
  categoryOptions?(): number;
  mode(): string;
  setCategory(category: string, options?: number): void;
  setMode(mode: string): void;
  setActive(active: boolean): void;
  /** The kinds of the outputs that sound goes to now. */
  outputPortTypes(): string[];
  isEchoCancelledInputAvailable?(): boolean;
  isEchoCancelledInputEnabled?(): boolean;
  prefersEchoCancelledInput?(): boolean;
  setPrefersEchoCancelledInput?(preferred: boolean): void;
  isInputGainSettable(): boolean;
  /** 0 to 1. */
  inputGain(): number;
  setInputGain(gain: number): void;
}
