type Flag = 0 | 1;

export const studyGuides = [
  'practice_book',
  'practice_goal',
  'practice_mode',
  'classic_errorbook',
  'wordbook_select',
  'speed',
] as const;
export type StudyGuide = (typeof studyGuides)[number];

/** How a learner studies, kept with the account. */
export interface StudyPreferences {
  /** New words a day. */
  daily_goal: number;
  /** Words that were learned in another wordbook are not offered again. */
  filter_mode: Flag;
  /** In the wordbook's order, or shuffled. */
  sort_order: 'asc' | 'random';
  /** Words a group. */
  group_size: number;
  auto_pronounce: Flag;
  show_kana_stroke: Flag;
}

/** With the guides that were closed once and are not shown again. */
export type StudySetting = StudyPreferences & Record<`guide_${StudyGuide}`, Flag>;

export interface StudySettingAnswer {
  setting: StudySetting;
}
