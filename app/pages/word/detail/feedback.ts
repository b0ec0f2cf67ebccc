/** What can be wrong with an entry, in the order of the form. */
export const feedbackTypes = [
  { key: 'audio', label: '音频', icon: 'volume' },
  { key: 'basic', label: '基础信息', image: '/static/frontend7-icons/report-basic.png' },
  { key: 'def', label: '释义', image: '/static/frontend7-icons/report-definition.png' },
  { key: 'example', label: '例句', image: '/static/frontend7-icons/report-example.png' },
  { key: 'related', label: '关联词', image: '/static/frontend7-icons/report-related.png' },
  { key: 'tip', label: '学习技巧', icon: 'lightbulb' },
] as const satisfies readonly { key: string; label: string; icon?: string; image?: string }[];

export type FeedbackKey = (typeof feedbackTypes)[number]['key'];

interface Feedback {
  word: string;
  entryId: number;
  types: readonly FeedbackKey[];
  message: string;
}

/** The text that the staff reads. Types stand in the order of the form, however they were tapped. */
export function feedbackContent({ word, entryId, types, message }: Feedback): string {
  const labels = feedbackTypes.filter(({ key }) => types.includes(key)).map(({ label }) => label);
  return `【词条反馈】${word}（id=${entryId}）｜类型：${labels.join('、') || '未选'}｜留言：${message.trim() || '无'}`;
}
