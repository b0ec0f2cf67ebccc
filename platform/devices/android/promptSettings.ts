/** What an app tells Android about the prompt that the system shows before the app's first start. */
export interface PrivacyPromptSettings {
  /** Another version asks again. */
  version: string;
  title: string;
  /** Paragraphs of texts and links. */
  message: (string | { text: string; href: string })[][];
  acceptText: string;
  refuseText: string;
}
