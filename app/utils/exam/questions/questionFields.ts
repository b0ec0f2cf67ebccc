import type { QuestionAudio, SessionQuestion } from '../../../../contract/exam/session';
import type { FieldsOf } from '../../records/fields';

/** These a server may send in place of those of the contract, or beside them. */
type OtherNames =
  | 'id'
  | 'sectionCode'
  | 'questionType'
  | 'local_question_no'
  | 'original_question_no'
  | 'domain_code'
  | 'renderer'
  | 'layout_type'
  | 'stem'
  | 'stem_html'
  | 'question_stem'
  | 'prompt'
  | 'passage'
  | 'passage_text'
  | 'passage_html'
  | 'audio'
  | 'has_shared_material'
  | 'correct_answer'
  | 'reference_example_html'
  | 'reference_source_status'
  | 'has_reference_example';

/** A question as a server sends it, and as the pages have read it: they keep its names. */
export type QuestionFields = FieldsOf<SessionQuestion, OtherNames>;

/** What a question shares with others of its set. A paper's recording may hang on it, too. */
export type MaterialFields = FieldsOf<
  SessionQuestion['set_material'] & Omit<QuestionAudio, 'listening_unit' | 'listening_group'>,
  'id' | 'article' | 'content' | 'domain_code' | 'section_name' | 'has_shared_material' | 'audio' | 'paper_audio'
>;

/** `selection_rule` is the mix that a drill promises. */
export type UnitFields = FieldsOf<QuestionAudio['listening_unit'], 'selection_rule'>;
export type GroupFields = FieldsOf<NonNullable<QuestionAudio['listening_group']>>;
