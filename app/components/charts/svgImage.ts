const entities: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** Text from outside stays text in a drawing. */
export const escapeXml = (text: string | number): string => String(text).replace(/[&<>"]/g, (sign) => entities[sign]!);

/** An element; `content` is markup. */
export function svgTag(name: string, attributes: Readonly<Record<string, string | number>>, content = ''): string {
  const written = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeXml(value)}"`);
  return `<${name}${written.join('')}>${content}</${name}>`;
}

/** A drawing as the address of an image. It is stretched over whatever box the image has. */
export function svgDataUrl(width: number, height: number, parts: readonly string[]): string {
  const frame = {
    xmlns: 'http://www.w3.org/2000/svg',
    viewBox: `0 0 ${width} ${height}`,
    preserveAspectRatio: 'none',
    'font-family': 'sans-serif',
  };
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svgTag('svg', frame, parts.join('')))}`;
}
