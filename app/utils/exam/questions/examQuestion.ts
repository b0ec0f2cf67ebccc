/*
 * Turns the server's answer with a session's questions into records of one fixed shape, together
 * with lookups by number. `normalizeSessionQuestions` reads the correct answers first, then hands
 * each item to `readQuestion`, which draws on the item, the material of its set and the answer
 * under its number. Sound is kept only for listening questions, and the flag for shared material
 * is worked out last, from the finished question.
 */
import type { SessionQuestions } from '../../../../contract/exam/session';
import { type Fields, isRecord, listOf, recordOf, textIn, wordIn } from '../../records/fields';
import { textOf } from '../../text/textOf';
import { normalizeSectionGuides, type SectionGuide } from '../guide/guidePages';
import { type OptionLabelFields, readOptionLabelFields } from '../snapshots/optionLabels';
import { readSourceFigureFields, type SourceFigureFields } from '../snapshots/sourceFigureFields';
import { codeOf, firstNumber, hasField } from './itemFields';
import { type AudioFields, isListeningQuestion, readAudioFields, withoutAudio } from './listeningAudio';
import type { MaterialFields, QuestionFields } from './questionFields';
import { type ExamQuestionOption, normalizeQuestionOptions } from './questionOptions';
import { readReferenceFields, type ReferenceFields } from './referenceExample';

/** One question as every exam page reads it, under the server's own names. */
export interface ExamQuestion extends SourceFigureFields, OptionLabelFields, AudioFields, ReferenceFields {
  /** Its number in the session; drills count anew from 1. */
  question_no: number;
  original_question_no: number;
  section_id: number;
  section_name: string;
  section_code: string;
  section_intro: string;
  section_guides: SectionGuide[];
  set_title: string;
  question_item_id: number;
  question_type: string;
  renderer_type: string;
  renderer: string;
  layout_type: string;
  domain_code: string;
  interaction_type: string;
  item_stem: string;
  item_stem_html: string;
  stem: string;
  stem_html: string;
  /** Unchecked: `ExamIllustrations` tells a broken list from an empty one. */
  illustrations: unknown;
  options: ExamQuestionOption[];
  option_list_id: number;
  /**
   * Null when the item came with no record here. The sound fields in it are blanked unless the
   * question is a listening one.
   */
  set_material: MaterialFields | null;
  set_id: number;
  passage_text: string;
  passage_html: string;
  user_answer: string;
  is_marked: 0 | 1;
  is_favorited: 0 | 1;
  favorite_id: number;
  has_shared_material: boolean;
}

/**
 * Only `list` is sure to hold each question. With the numbers 1, 2, 2 and 0, `byNo` has the keys
 * 0, 1 and 2, the later 2 replacing the earlier; `questionNumbers` is 1, 2, 2 and `total` is 4.
 */
interface ExamQuestionSet {
  list: ExamQuestion[];
  byNo: Record<number, ExamQuestion>;
  questionNumbers: number[];
  total: number;
  /** By number: an option's key, or the reference of a written item. Empty while the server withholds them. */
  correctAnswers: Fields;
  analyses: Fields;
}

export interface QuestionReadingOptions {
  /** For pages that can show the figures of the printed paper. */
  sourceFigureExecution?: boolean;
}

/** Whether other questions stand on the same passage or recording. */
function hasSharedMaterial(item: QuestionFields): boolean {
  const material = recordOf<MaterialFields>(item.set_material);
  const claim = (hasField(item, 'has_shared_material') ? item : material).has_shared_material;
  // 1 settles the matter; with another value, even an explicit 0, the passage and the sound still
  // decide.
  if (Number(claim) === 1) return true;
  // The item's `passage_text` may stem from the material's `article` or `content`, as
  // `readQuestion` has gathered them by now.
  if (wordIn(item, 'passage_text', 'passage', 'passage_html') || wordIn(material, 'passage_text', 'passage_html')) {
    return true;
  }
  // The item's own level goes before the material's. Only `item` ties a recording to a single
  // question; a recording with an empty or other level counts as shared.
  const binding = codeOf(item.audio_binding_level || material.audio_binding_level);
  return binding !== 'item' && [item, material].some((record) => wordIn(record, 'audio_url', 'audio'));
}

function readQuestion(item: QuestionFields, correctAnswers: Fields, options: QuestionReadingOptions): ExamQuestion {
  const material = recordOf<MaterialFields>(item.set_material);
  const listening = isListeningQuestion(item);
  // The local number wins: local 3 beside `question_no` 43 gives 3. The same number picks the
  // correct answer below and becomes the key in `byNo`. With neither, it is 0.
  const number = firstNumber(item.local_question_no, item.question_no);
  // A field that is there holds even when it is empty: the older names then carry the set's text, not the item's.
  const stem = hasField(item, 'item_stem') ? textOf(item.item_stem) : textIn(item, 'stem', 'question_stem', 'prompt');
  const setTitle = hasField(item, 'set_title') ? textOf(item.set_title) : textIn(material, 'title');
  const stemHtml = textIn(item, 'item_stem_html', 'stem_html');
  // Keeps a recording that hangs on the whole paper from reaching, say, a vocabulary question.
  const ownMaterial = listening ? material : withoutAudio(material);

  const question: Omit<ExamQuestion, 'has_shared_material'> = {
    ...readSourceFigureFields(item, options.sourceFigureExecution),
    ...readOptionLabelFields(item),
    question_no: number,
    original_question_no: firstNumber(item.original_question_no),
    section_id: firstNumber(item.section_id),
    section_name: textIn(item, 'section_name'),
    section_code: textIn(item, 'section_code'),
    section_intro: textOf(item.section_intro),
    section_guides: normalizeSectionGuides(item.section_guides),
    set_title: setTitle,
    question_item_id: firstNumber(item.question_item_id, item.id),
    question_type: textIn(item, 'question_type'),
    renderer_type: textIn(item, 'renderer_type'),
    renderer: textIn(item, 'renderer'),
    layout_type: textIn(item, 'layout_type'),
    domain_code: textIn(item, 'domain_code') || textIn(material, 'domain_code'),
    interaction_type: textIn(item, 'interaction_type'),
    item_stem: stem,
    illustrations: hasField(item, 'illustrations') ? item.illustrations : [],
    item_stem_html: stemHtml,
    stem,
    stem_html: stemHtml,
    options: normalizeQuestionOptions(item),
    option_list_id: firstNumber(item.option_list_id),
    set_material: isRecord(item.set_material) ? ownMaterial : null,
    set_id: firstNumber(material.set_id, item.set_id),
    passage_text: textIn(material, 'passage_text', 'article', 'content'),
    passage_html: textIn(material, 'passage_html') || textIn(item, 'passage_html'),
    ...readAudioFields(listening ? item : {}),
    user_answer: textIn(item, 'user_answer'),
    is_marked: item.is_marked ? 1 : 0,
    is_favorited: Number(item.is_favorited) === 1 ? 1 : 0,
    favorite_id: firstNumber(item.favorite_id),
    ...readReferenceFields(item, correctAnswers[number]),
  };
  // Judged on the finished question, not on the raw item, because the sound of a question that is
  // not a listening one is blank by now. In the raw material, a paper's recording could make a
  // vocabulary question look as if it shared something.
  return { ...question, has_shared_material: hasSharedMaterial(question) };
}

/** Reads the `data` of a `sessionQuestions` answer. Nothing in it can make this fail. */
export function normalizeSessionQuestions(data: unknown, options: QuestionReadingOptions = {}): ExamQuestionSet {
  const answer = recordOf<SessionQuestions>(data);
  // Needed before the list is read, as each question looks up its own reference here.
  const correctAnswers = recordOf(answer.correct_answers);
  const list = listOf(answer.list).map((item) => readQuestion(recordOf(item), correctAnswers, options));
  return {
    list,
    byNo: Object.fromEntries(list.map((question) => [question.question_no, question])),
    questionNumbers: list.map(({ question_no }) => question_no).filter((number) => number > 0),
    total: list.length,
    correctAnswers,
    analyses: recordOf(answer.analyses),
  };
}
