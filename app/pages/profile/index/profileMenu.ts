interface MenuEntry {
  emoji: string;
  ground: string;
  label: string;
  route: string;
  /** The figure that stands on its right. */
  pill?: 'points' | 'ranking' | 'achievements';
}

export const PRODUCT_NOTE = '/pages/profile/vip';

export const menuGroups: readonly (readonly MenuEntry[])[] = [
  [
    { emoji: '💰', ground: '#fefce8', label: '积分明细', route: '/pages/profile/points', pill: 'points' },
    { emoji: '🏅', ground: '#fff7ed', label: '排行榜', route: '/pages/ranking/index', pill: 'ranking' },
    {
      emoji: '🏆',
      ground: '#fefce8',
      label: '我的成就',
      route: '/pages/profile/achievement-list',
      pill: 'achievements',
    },
  ],
  [
    { emoji: '📊', ground: '#eff6ff', label: '学习数据', route: '/pages/profile/data' },
    { emoji: '📝', ground: '#f0fdf4', label: '我的笔记', route: '/pages/notes/index' },
    { emoji: '💬', ground: '#f5f3ff', label: '疑问互助', route: '/pages/community/qa' },
    { emoji: '🔔', ground: '#fff7ed', label: '消息通知', route: '/pages/profile/notify' },
  ],
  [
    { emoji: '📘', ground: '#eff6ff', label: '产品说明', route: PRODUCT_NOTE },
    { emoji: '⏰', ground: '#fef2f2', label: '学习提醒', route: '/pages/profile/remind' },
    { emoji: '⚙️', ground: '#f3f4f6', label: '词汇设置', route: '/pages/practice/settings' },
    { emoji: '🛡️', ground: '#eef2ff', label: '账号安全', route: '/pages/profile/security' },
    { emoji: '📞', ground: '#f0fdf4', label: '联系我们', route: '/pages/profile/contact' },
    { emoji: 'ℹ️', ground: '#eff6ff', label: '关于我们', route: '/pages/profile/about' },
  ],
];

/** The same for everybody; `count` names the figure of today's answer. */
export const todayTasks = [
  { emoji: '📕', label: '学习 30 个单词', count: 'new_learn', goal: 30 },
  { emoji: '🔄', label: '复习 10 个单词', count: 'reviewed', goal: 10 },
  { emoji: '✏️', label: '听写 5 题', count: 'quiz_count', goal: 5 },
] as const;
