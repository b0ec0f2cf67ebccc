/**
 * Holds the texts and colours of the training modes, with one entry for all of them together, and
 * derives from it a check for mode keys and the cards to choose from.
 */
export const trainingModeTable = {
  dictation: { emoji: '🎧', iconBg: '#fef2f2', title: '听写训练', desc: '听发音，快速写出假名拼写' },
  spell: { emoji: '✏️', iconBg: '#f0fdfa', title: '拼写练习', desc: '看含义，拼写假名读音' },
  handwrite: { emoji: '✍️', iconBg: '#eff6ff', title: '手写练习', desc: '手指书写日文假名字符' },
  all: { emoji: '🧠', iconBg: '#f0fdf4', title: '选择训练方式', desc: '三种模式深度巩固词汇记忆' },
} as const;

/**
 * Asks for own keys only; with the in operator, "constructor" would pass as a mode.
 */
export const isModeKey = (key: string): key is keyof typeof trainingModeTable => Object.hasOwn(trainingModeTable, key);

/**
 * Fields written after a spread replace those of the table, so the order within a card matters:
 * dictation has its own desc and spell its own iconBg.
 */
export const modeCards = [
  {
    ...trainingModeTable.dictation,
    key: 'dictation',
    desc: '听发音，写出假名拼写',
    tags: ['听力', '输入'],
    tint: 'bg-red-50 text-red-700',
  },
  {
    ...trainingModeTable.spell,
    key: 'spell',
    iconBg: '#fff7ed',
    tags: ['发音', '拼写'],
    tint: 'bg-orange-50 text-orange-700',
  },
  { ...trainingModeTable.handwrite, key: 'handwrite', tags: ['手写', '识别'], tint: 'bg-blue-50 text-blue-700' },
] as const;
