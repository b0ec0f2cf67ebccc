import { expect, it } from 'vitest';
import { testServer } from '../server/testing';
import { commonForms, isAnswered } from './commonForms';

/** Of each so many one is asked. */
const SAMPLE = 40;

it('finds common words in the forms and with the particles that they have in sentences', async () => {
  const { house } = await testServer({ shipped: true });
  const { dictionary } = house;
  const entries = [...new Set(dictionary.allHits().map(({ id }) => id))].map((id) => dictionary.entry(id)!);
  const forms = commonForms(entries).filter((_, at) => at % SAMPLE === 0);
  expect(forms.length).toBeGreaterThan(1000);
  const missed = forms.filter((form) => !isAnswered(form, dictionary));
  // いって is 言って as well as 行って: of verbs in kana one in twenty is rather another word.
  expect(missed.length / forms.length).toBeLessThan(0.02);
});
