import type { LearningDashboard, Workbook, WorkbookEntries, WorkbookList } from '../../contract/vocabulary/workbook';
import type { Slice } from '../http/paging';
import type { Schedules } from '../review/schedules';
import type { StudySettings } from '../study/studySettings';
import { chapterRecords, todayPlan, workbookRecord } from './records';
import { inOwnShuffle, progressOf, type Standing, type Standings } from './standings';
import type { WordStates } from './wordStates';
import type { Book, BookSearch, Workbooks } from './workbooks';

interface EntriesQuery {
  /** Exactly these words, as far as the book has them, and in this order. */
  entryIds: number[];
  chapterId: number;
  stageNo: number;
  onlyUnlearned: boolean;
  /** The words of today, in the order in which they are learned. */
  onlyToday: boolean;
  /** The words are asked for a round of study: unlearned ones come first, so that round after round gets on. */
  forRound: boolean;
  /** Absent: unlearned words in the learner's own order, all others in the book's. */
  shuffled?: boolean;
}

/** What the pages read of a book. */
export class BookViews {
  constructor(
    private readonly workbooks: Workbooks,
    private readonly standings: Standings,
    private readonly wordStates: WordStates,
    private readonly schedules: Schedules,
    private readonly studySettings: StudySettings,
  ) {}

  record(userId: number, book: Book): Workbook {
    return this.#record(this.standings.of(userId, book));
  }

  #record(standing: Standing): Workbook {
    const { userId, book } = standing;
    return {
      ...workbookRecord(userId, book, progressOf(standing)),
      chapters: chapterRecords(standing, this.workbooks.chapters(book.id)),
    };
  }

  list(userId: number, search: BookSearch, slice: Slice): WorkbookList {
    const { books, total } = this.workbooks.search(userId, search, slice);
    const progress = this.standings.progressIn(userId, books);
    return { list: books.map((book, index) => workbookRecord(userId, book, progress[index]!)), total };
  }

  /** A book with today's plan for it: the one that is named, else the current one. */
  dashboard(userId: number, bookId = 0): LearningDashboard {
    const current = this.workbooks.current(userId);
    const book = bookId ? this.workbooks.visible(userId, bookId) : current;
    const standing = book && this.standings.of(userId, book);
    const setting = this.studySettings.of(userId);
    return {
      has_selected: current ? 1 : 0,
      workbook: standing ? this.#record(standing) : null,
      today_plan: todayPlan(standing, this.schedules.today(userId)),
      today_selection: { excluded_entry_ids: [...(standing?.excluded ?? [])] },
      study_setting: setting,
      guide: {
        practice_book: setting.guide_practice_book,
        practice_goal: setting.guide_practice_goal,
        practice_mode: setting.guide_practice_mode,
      },
    };
  }

  entries(userId: number, book: Book, query: EntriesQuery, { limit, offset }: Slice): WorkbookEntries {
    const standing = this.standings.of(userId, book);
    const words = query.onlyToday ? this.standings.todaysWords(standing) : this.#range(standing, query);
    const shown = query.entryIds.length > 0 || query.onlyToday ? words : arranged(words, standing, query);
    return {
      list: this.wordStates.rows(userId, shown.slice(offset, offset + limit)),
      total: words.length,
      filtered_total: shown.length,
      restart_generation: book.generation,
    };
  }

  #range({ book, words }: Standing, { entryIds, chapterId, stageNo }: EntriesQuery): number[] {
    let range = words;
    if (chapterId) range = this.workbooks.chapters(book.id)[chapterId - 1]?.entryIds ?? [];
    else if (stageNo) range = this.workbooks.stages(book.id)[stageNo - 1] ?? [];
    if (entryIds.length === 0) return range;
    const inRange = new Set(range);
    return [...new Set(entryIds)].filter((id) => inRange.has(id));
  }
}

function arranged(words: number[], standing: Standing, { onlyUnlearned, forRound, shuffled }: EntriesQuery): number[] {
  const isShuffled = shuffled ?? (onlyUnlearned && standing.setting.sort_order === 'random');
  const ordered = isShuffled ? inOwnShuffle(words, standing.userId, standing.book) : words;
  if (!onlyUnlearned && !forRound) return ordered;
  const open = new Set(standing.unlearned);
  const unlearned = ordered.filter((id) => open.has(id));
  return onlyUnlearned ? unlearned : [...unlearned, ...ordered.filter((id) => !open.has(id))];
}
