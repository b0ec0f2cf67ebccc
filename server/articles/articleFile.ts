export interface ArticleSource {
  name: string;
  title: string;
  intro: string;
  author: string;
  level: string;
  category: string;
  cover: string;
  /** A picture below `public/` that the body shows; empty for none. */
  picture: string;
  /** Unix seconds of the first moment of its day in China. */
  publishTime: number;
  /** HTML. */
  content: string;
}

/** Reads a file of `content/articles/`: lines with a name and a value between two rules, then the body. */
export function readArticle(name: string, text: string): ArticleSource {
  const [, head, content] = /^---\n(.*?)\n---\n+(.*)$/s.exec(text) ?? [];
  if (head === undefined || content === undefined) throw new Error(`The article ${name} has no head.`);
  const lines = head.split('\n').map((line): [string, string] => {
    const colon = line.indexOf(':');
    return [line.slice(0, colon).trim(), line.slice(colon + 1).trim()];
  });
  const {
    title = '',
    intro = '',
    author = '',
    level = '',
    category = '',
    cover = '',
    picture = '',
    published = '',
  } = Object.fromEntries(lines);
  const publishTime = Date.parse(`${published}T00:00:00+08:00`) / 1000;
  if (!title || Number.isNaN(publishTime)) throw new Error(`The article ${name} has no title or no day.`);
  return { name, title, intro, author, level, category, cover, picture, publishTime, content: content.trim() };
}
