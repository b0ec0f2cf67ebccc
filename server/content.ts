import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { CompiledPaper } from '../contract/exam/paper';
import type { CompiledEntry, CompiledWordbook } from '../contract/content';
import type { CompiledListening } from '../contract/listening';
import { readArticle } from './articles/articleFile';
import type { Dictionary } from './dictionary/dictionary';
import { lendPaperFiles } from './exam/bank/lendFiles';
import type { House } from './house';
import { projectFolder } from './settings';
import { readGoods } from './shop/goodsFile';

const CONTENT_FOLDER = join(projectFolder, 'content');

export function takeDictionary(dictionary: Dictionary, folder = CONTENT_FOLDER): void {
  const entries = join(folder, 'compiled/dictionary.json');
  dictionary.update(versionOf(entries), () => readRecords(entries));
}

/** Keeps the database up to the content files: whoever edits one sees it in the running app. */
export class Content {
  constructor(
    private readonly house: House,
    private readonly folder = CONTENT_FOLDER,
    /** Size and time of the files of each content when they were read. */
    readonly read = new Map<string, string>(),
  ) {}

  /** Reads what has changed since the last time. */
  refresh(): void {
    const { dictionary, suggestions } = this.house;
    takeDictionary(dictionary, this.folder);
    this.#whenChanged('reserve', ['compiled/reserve.json'], ([file]) =>
      suggestions.setReserve(JSON.parse(file!) as CompiledEntry[]),
    );
    this.#whenChanged('wordbooks', ['compiled/wordbooks.json'], ([file]) =>
      this.house.catalogue.replace(JSON.parse(file!) as CompiledWordbook[]),
    );
    this.#whenChanged('listening', ['compiled/listening.json'], ([file]) =>
      this.house.listen.catalogue.replace(JSON.parse(file!) as CompiledListening),
    );
    this.#refreshArticles();
    this.#whenFolderChanged('shop', readGoods, (goods) => this.house.shop.goods.replace(goods));
    this.#refreshPapers();
  }

  #refreshArticles(): void {
    this.#whenFolderChanged('articles', readArticle, (articles) => {
      for (const { picture } of articles) if (picture) this.#lendPicture(picture);
      this.house.articles.replace(articles);
    });
  }

  #refreshPapers(): void {
    const compiled = join(this.folder, 'compiled/papers');
    const names = existsSync(compiled) ? readdirSync(compiled) : [];
    const offered = names.filter((name) => existsSync(join(compiled, name, 'paper.json')));
    const files = offered.map((name) => `compiled/papers/${name}/paper.json`);
    this.#whenChanged('papers', files, (texts) => {
      const { exams, uploads } = this.house;
      const papers = texts.map((text) => JSON.parse(text) as CompiledPaper);
      offered.forEach((name, index) => {
        const recordings = join(this.folder, 'papers/recordings', name);
        lendPaperFiles(papers[index]!, { compiled: join(compiled, name), recordings, uploads: uploads.folder });
      });
      exams.bank.replace(papers);
    });
  }

  /** Bodies show their pictures from the uploads, where those of a web editor would lie. */
  #lendPicture(picture: string): void {
    const uploads = join(this.house.uploads.folder, 'articles');
    mkdirSync(uploads, { recursive: true });
    copyFileSync(join(projectFolder, 'public', picture), join(uploads, basename(picture)));
  }

  /** For a folder in which each Markdown file but the README is one thing, known by the name of that file. */
  #whenFolderChanged<Source>(
    folder: string,
    read: (name: string, text: string) => Source,
    take: (sources: Source[]) => void,
  ): void {
    const names = readdirSync(join(this.folder, folder)).filter((name) => /^(?!README).*\.md$/.test(name));
    const files = names.map((name) => `${folder}/${name}`);
    this.#whenChanged(folder, files, (texts) => take(texts.map((text, at) => read(basename(names[at]!, '.md'), text))));
  }

  #whenChanged(content: string, files: string[], take: (texts: string[]) => void): void {
    const paths = files.map((file) => join(this.folder, file));
    const state = paths.map((path) => `${path} ${versionOf(path)}`).join('\n');
    if (this.read.get(content) === state) return;
    take(paths.map((path) => readFileSync(path, 'utf8')));
    this.read.set(content, state);
  }
}

/** The records of a compiled list as they are written, one a line between the lines of its brackets. */
function readRecords(path: string): Buffer[] {
  const file = readFileSync(path);
  const lines: Buffer[] = [];
  for (let start = 0, end; (end = file.indexOf('\n', start)) >= 0; start = end + 1)
    lines.push(file.subarray(start, end));
  if (lines.shift()?.toString().trim() !== '[' || lines.pop()?.toString().trim() !== ']')
    throw new Error(`${path} is no whole list with one record a line`);
  return lines.map((line) => line.subarray(0, line.lastIndexOf('}') + 1)).filter(({ length }) => length > 0);
}

function versionOf(path: string): string {
  const { size, mtimeMs } = statSync(path);
  return `${size} ${mtimeMs}`;
}
