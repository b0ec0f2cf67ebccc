// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import UserAvatar from './UserAvatar.vue';

/**
 * The props are reactive and read on every render, so a test changes the avatar by assigning to
 * `given`.
 */
function show(props: { src?: string; nickname?: string; frameSrc?: string }) {
  const given = reactive(props);
  const root = document.createElement('div');
  createApp({ render: () => h(UserAvatar, given) }).mount(root);
  const pictures = () => [...root.querySelectorAll('img')].map((image) => image.getAttribute('src'));
  return {
    given,
    pictures,
    text: () => root.textContent,
    // happy-dom needs no real loading here: the error is sent by hand to the image with exactly
    // this address. Without such an image nothing happens.
    async fail(src: string) {
      root.querySelector(`img[src="${src}"]`)?.dispatchEvent(new Event('error'));
      await nextTick();
    },
  };
}

// The blanks around address and nickname are dropped. '𠮷' takes two UTF-16 units, so cutting after
// one would leave half a character. In '示例·小林' the letter is taken from behind the dot.
it('shows how the nickname begins in place of a picture that fails, and tries the next one', async () => {
  const avatar = show({ src: ' /a.png ', nickname: ' 𠮷田' });
  expect(avatar.pictures()).toEqual(['/a.png']);
  await avatar.fail('/a.png');
  expect([avatar.pictures(), avatar.text()]).toEqual([[], '𠮷']);
  avatar.given.nickname = '示例·小林';
  await nextTick();
  expect(avatar.text()).toBe('小');
  avatar.given.src = '/b.png';
  await nextTick();
  expect(avatar.pictures()).toEqual(['/b.png']);
});

// The built-in picture stays even when it fails itself, as there is nothing left to fall back to.
it('falls back to the built-in picture where there is no nickname either, and leaves out a frame that fails', async () => {
  const avatar = show({ src: '/a.png', frameSrc: '/frame.png' });
  await avatar.fail('/a.png');
  await avatar.fail('/static/images/avatar.png');
  expect(avatar.pictures()).toEqual(['/static/images/avatar.png', '/frame.png']);
  await avatar.fail('/frame.png');
  expect(avatar.pictures()).toEqual(['/static/images/avatar.png']);
});
