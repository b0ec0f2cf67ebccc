import type { NativeView, Shape } from '../platform';

/** Drawn on a canvas over the phone, above its pages and below its status bar. */
export function createView(): NativeView {
  const frame = document.querySelector<HTMLElement>('[data-phone]') ?? document.body;
  const canvas = document.createElement('canvas');
  const { clientWidth: width, clientHeight: height } = frame;
  canvas.width = width * devicePixelRatio;
  canvas.height = height * devicePixelRatio;
  canvas.style.cssText = 'position:absolute;inset:0;z-index:2500;width:100%;height:100%;opacity:0;pointer-events:none';
  const context = canvas.getContext('2d')!;
  context.scale(devicePixelRatio, devicePixelRatio);
  frame.append(canvas);
  const { fontFamily } = getComputedStyle(document.body);

  let tapped: ((point: { x: number; y: number }) => void) | null = null;
  canvas.onclick = ({ offsetX: x, offsetY: y }) => tapped?.({ x, y });
  const fade = (opacity: '0' | '1', fadeMs: number): void => {
    // Without a look at the layout the browser would join both values and fade nothing.
    canvas.getBoundingClientRect();
    canvas.style.transition = `opacity ${fadeMs}ms`;
    canvas.style.opacity = opacity;
    canvas.style.pointerEvents = opacity === '1' ? 'auto' : 'none';
  };

  return {
    draw: (shapes) => shapes.forEach((shape) => drawShape(context, shape, fontFamily)),
    clear: () => context.clearRect(0, 0, width, height),
    show: (fadeMs) => fade('1', fadeMs),
    hide: (fadeMs) => fade('0', fadeMs),
    close: () => canvas.remove(),
    onTap: (listener) => (tapped = listener),
  };
}

const LINE_HEIGHT = 1.6;
/** Chinese characters stand this much above the middle that the canvas knows, in parts of their size. */
const MIDDLE_OFFSET = 0.07;

function drawShape(context: CanvasRenderingContext2D, shape: Shape, fontFamily: string): void {
  const { x, y, width, height } = shape;
  context.fillStyle = shape.color;
  if (shape.kind === 'rectangle') {
    context.beginPath();
    context.roundRect(x, y, width, height, shape.radius ?? 0);
    context.fill();
    return;
  }
  const { text, size, bold = false, align = 'left', wraps = false } = shape;
  context.font = `${bold ? 600 : 400} ${size}px ${fontFamily}`;
  context.textAlign = align;
  context.textBaseline = 'middle';
  const start = x + { left: 0, center: width / 2, right: width }[align];
  const lineHeight = size * LINE_HEIGHT;
  const room = wraps ? Math.max(1, Math.floor(height / lineHeight)) : 1;
  const lines = fittingLines(text, room, (line) => context.measureText(line).width <= width);
  // Several lines begin at the top of their box; a single one stands in its middle.
  const top = wraps ? y + lineHeight / 2 : y + height / 2;
  lines.forEach((line, at) => context.fillText(line, start, top + at * lineHeight + size * MIDDLE_OFFSET));
}

/** They hang over the end of a line rather than begin the next one. */
const closingMarks = '，。！？、；：）」』”';

/** Breaks anywhere, as Chinese text may; what finds no room ends in "…". */
function fittingLines(text: string, room: number, fits: (line: string) => boolean): string[] {
  const lines: string[] = [];
  let line = '';
  for (const character of text) {
    if (character !== '\n' && (closingMarks.includes(character) || fits(line + character))) {
      line += character;
      continue;
    }
    if (lines.length === room - 1) {
      while (line && !fits(`${line}…`)) line = line.slice(0, -1);
      return [...lines, `${line}…`];
    }
    lines.push(line);
    line = character === '\n' ? '' : character;
  }
  return [...lines, line];
}
