import { readHeadAndBody } from '../contentFile';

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

/** Reads a file of `content/articles/`. */
export function readArticle(name: string, text: string): ArticleSource {
  const file = readHeadAndBody(text);
  if (!file) throw new Error(`The article ${name} has no head.`);
  const {
    title = '',
    intro = '',
    author = '',
    level = '',
    category = '',
    cover = '',
    picture = '',
    published = '',
  } = file.head;
  const publishTime = Date.parse(`${published}T00:00:00+08:00`) / 1000;
  if (!title || Number.isNaN(publishTime)) throw new Error(`The article ${name} has no title or no day.`);
  return { name, title, intro, author, level, category, cover, picture, publishTime, content: file.body };
}
