import { createApp } from 'vue';
import PrivacyPrompt from './PrivacyPrompt.vue';
import type { PrivacyPromptSettings } from './promptSettings';

/** The system's own memory, which the app cannot clear. */
const ACCEPTED_KEY = 'android:privacy-prompt';

export const wasPromptAccepted = ({ version }: PrivacyPromptSettings): boolean =>
  localStorage.getItem(ACCEPTED_KEY) === version;

/** Asks before the app's first start, and resolves when it may start. A refusal ends the app: then it never does. */
export function showPrivacyPrompt(settings: PrivacyPromptSettings): Promise<void> {
  if (wasPromptAccepted(settings)) return Promise.resolve();
  return new Promise((resolve) => {
    const place = document.body.appendChild(document.createElement('div'));
    const prompt = createApp(PrivacyPrompt, {
      settings,
      onAccept() {
        localStorage.setItem(ACCEPTED_KEY, settings.version);
        prompt.unmount();
        place.remove();
        resolve();
      },
    });
    prompt.mount(place);
  });
}
