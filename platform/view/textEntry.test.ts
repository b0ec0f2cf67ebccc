// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { mountView } from './mountView';
import TextField from './TextField.vue';

async function openField(props: Record<string, unknown> = {}) {
  const onInput = vi.fn();
  const onConfirm = vi.fn();
  const view = await mountView(TextField, { value: '', onInput, onConfirm, ...props }, 'value');
  const field = view.element as HTMLInputElement;
  // The first wait lets the page's answer reach the field, the second lets `onInput` go on after
  // its own wait and show the value.
  const type = async (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await nextTick();
    await nextTick();
  };
  return { ...view, field, onInput, onConfirm, type };
}

it('tells a composed word once, and Enter does not confirm before', async () => {
  const { props, field, onInput, onConfirm, type } = await openField();
  field.dispatchEvent(new Event('compositionstart'));
  await type('た');
  // Another part of the page is drawn meanwhile.
  props['placeholder'] = '搜索';
  // The bound value is still empty here, so a drawing that wrote it back would wipe out the
  // half-composed word.
  await type('たべ');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect(field.value).toBe('たべ');
  expect(onInput).not.toHaveBeenCalled();

  field.value = '食べ';
  field.dispatchEvent(new Event('compositionend'));
  // No wait is needed, as `onInput` emits before it first awaits.
  expect(onInput.mock.calls).toEqual([['食べ']]);
  // Safari tells the key that ended the word only now.
  field.dispatchEvent(Object.assign(new KeyboardEvent('keydown', { key: 'Enter' }), { keyCode: 229 }));
  expect(onConfirm).not.toHaveBeenCalled();
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  expect(onConfirm.mock.calls).toEqual([['食べ']]);
});

it('takes no more characters than allowed, and counts an emoji as one', async () => {
  const { props, field, type } = await openField({ maxlength: 3 });
  await type('日本語学');
  expect(field.value).toBe('日本語');
  // An emoji here takes two UTF-16 units, so cutting by `length` would split one; the field cuts
  // by code points.
  await type('🎌🎌🎌🎌');
  expect(props['value']).toBe('🎌🎌🎌');
});

it('shows what the page made of the text, even when that changed nothing', async () => {
  const { props, field, type } = await openField();
  props['onUpdate:value'] = (value: string) => (props['value'] = value.replace(/\D/g, ''));
  await nextTick();
  await type('12');
  // The page turns `12a` into `12`, which it already held, so the watcher on `value` stays silent.
  // The field is put right by the `showValue` call at the end of `onInput`.
  await type('12a');
  expect(field.value).toBe('12');
});
