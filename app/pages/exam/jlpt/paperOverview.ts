/*
 * Builds the texts, numbers and flags of a paper's overview from its detail record. Where a value
 * may stand under several field names, they are handed to the readers together, as with the title
 * and the name. Figures become short Chinese facts, and a figure of 0 leaves its fact out. The
 * sections, reading parts and past scores are each turned from a list of records into a list of
 * plain objects.
 */
import type { PaperDetail } from '../../../../contract/exam/results';
import { firstNumber } from '../../../utils/exam/questions/itemFields';
import { type FieldsOf, recordsOf, textIn } from '../../../utils/records/fields';
import { dayText } from '../../../utils/time/timeText';

/** A Unix time in seconds or milliseconds becomes its day; any other text stays. */
const normDate = (text: string): string =>
  /^\d{10,13}$/.test(text) ? dayText(Number(text) / (text.length > 12 ? 1000 : 1)) : text;

/** The texts of those figures that are not 0. */
const factsOf = (...facts: [number, (figure: number) => string][]): string[] =>
  facts.filter(([figure]) => figure !== 0).map(([figure, text]) => text(figure));

type PaperFields = FieldsOf<PaperDetail, 'name' | 'subtitle' | 'desc' | 'time_limit' | 'question_count'>;
type SectionFields = FieldsOf<
  PaperDetail['sections'][number],
  'desc' | 'description' | 'count' | 'minutes' | 'time_limit' | 'is_done' | 'section_type'
>;
type PartFields = FieldsOf<PaperDetail['reading_subsections'][number], 'description' | 'url'>;
type PastFields = FieldsOf<PaperDetail['past_scores'][number], 'date_text' | 'name'>;

/**
 * A paper and a section go through the same two fields, so both settle their length alike. A
 * result of 0 makes `factsOf` drop the text, so no "0分钟" appears.
 */
const minutesOf = (record: PaperFields | SectionFields): number => firstNumber(record.minutes, record.time_limit);

/**
 * A past score keeps its 0, unlike the facts, where 0 counts as not given. An empty section type
 * becomes `vocabulary`, and an empty page falls back to the reading page named here.
 */
export const paperOverviewOf = (paper: PaperFields) => ({
  level: textIn(paper, 'level'),
  title: textIn(paper, 'title', 'name'),
  subtitle: textIn(paper, 'subtitle', 'desc'),
  facts: factsOf(
    [minutesOf(paper), (minutes) => `${minutes}分钟`],
    [firstNumber(paper.total_q, paper.question_count), (count) => `${count}道题`],
    [firstNumber(paper.pass_score), (score) => `及格：${score}分`],
  ),
  examSections: recordsOf<SectionFields>(paper.sections).map((section) => ({
    name: textIn(section, 'name'),
    desc: textIn(section, 'desc', 'description'),
    facts: factsOf(
      [firstNumber(section.question_count, section.count), (count) => `${count}题`],
      [minutesOf(section), (minutes) => `约${minutes}分钟`],
    ),
    done: Boolean(section.is_done),
    type: textIn(section, 'type', 'section_type') || 'vocabulary',
  })),
  readingSubsections: recordsOf<PartFields>(paper.reading_subsections).map((part) => ({
    name: textIn(part, 'name'),
    desc: textIn(part, 'desc', 'description'),
    page: textIn(part, 'page', 'url') || '/pages/exam/reading-fill',
  })),
  pastScores: recordsOf<PastFields>(paper.past_scores).map((past) => ({
    date: normDate(textIn(past, 'date_text', 'date')),
    exam: textIn(past, 'exam', 'name'),
    score: firstNumber(past.score),
    pass: Boolean(past.pass),
  })),
});

/**
 * Taken from the function's result, so a field added or renamed there changes this type too.
 */
export type PaperOverview = ReturnType<typeof paperOverviewOf>;
