// @vitest-environment happy-dom
import { createApp, defineComponent, h, withDirectives } from 'vue';
import { expect, it } from 'vitest';
import { points } from './pointer';

it('follows a pen through all places of an event, so that a slow phone draws curves', () => {
  const way: number[] = [];
  const listeners = {
    move: ({ changedTouches: [point] }: { changedTouches: { clientX: number }[] }) => way.push(point!.clientX),
  };
  const Pad = defineComponent({
    // The `draw` modifier makes the directive read the coalesced places; without it this event
    // would give 30 alone.
    render: () => withDirectives(h('canvas'), [[points, listeners, '', { draw: true }]]),
  });
  const root = document.createElement('div');
  createApp(Pad).mount(root);
  // `buttons` must be 1, since a move with none pressed is told as the end. Touch also skips the
  // capture that a mouse needs.
  const at = (name: string, clientX: number): PointerEvent =>
    new PointerEvent(name, { pointerId: 1, pointerType: 'touch', button: 0, buttons: 1, clientX });
  const pad = root.querySelector('canvas')!;
  pad.dispatchEvent(at('pointerdown', 0));
  const several = Object.assign(at('pointermove', 30), {
    getCoalescedEvents: () => [10, 20, 30].map((x) => at('pointermove', x)),
  });
  pad.dispatchEvent(several);
  // With no coalesced places to read, the event itself counts as the one step.
  pad.dispatchEvent(at('pointermove', 40));
  expect(way).toEqual([10, 20, 30, 40]);
});
