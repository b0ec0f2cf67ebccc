/**
 * Holds the fixed rows of a profile menu, in groups, and the three tasks of the day with their
 * goals. It is plain data without logic. A row with a `pill` and a task with its `count` carry
 * only the key of a figure, so whoever shows them must look the number up under that key. A key
 * renamed here has to be renamed there too.
 */
interface MenuEntry {
  picture: string;
  label: string;
  route: string;
  /** The figure that stands on its right. */
  pill?: 'points' | 'ranking' | 'achievements';
}

/**
 * Exported apart from the table, so that other code can lead to the same page as the row 产品说明
 * without a second copy of the route.
 */
export const PRODUCT_NOTE = '/pages/profile/vip';

/**
 * The order of groups and rows is the order in these arrays. Both levels are readonly to the
 * compiler, so a page can't reorder the shared table by mistake.
 */
export const menuGroups: readonly (readonly MenuEntry[])[] = [
  [
    { picture: '/static/shop/ic-coin.png', label: '积分明细', route: '/pages/profile/points', pill: 'points' },
    { picture: '/static/menu/ranking.png', label: '排行榜', route: '/pages/ranking/index', pill: 'ranking' },
    {
      picture: '/static/frontend7-icons/achievements.png',
      label: '我的成就',
      route: '/pages/profile/achievement-list',
      pill: 'achievements',
    },
  ],
  [
    { picture: '/static/frontend7-icons/vocab-stats.png', label: '学习数据', route: '/pages/profile/data' },
    { picture: '/static/frontend7-icons/exam-essay.png', label: '我的笔记', route: '/pages/notes/index' },
    { picture: '/static/learn/cat/scene.png', label: '疑问互助', route: '/pages/community/qa' },
    { picture: '/static/menu/messages.png', label: '消息通知', route: '/pages/profile/notify' },
  ],
  [
    { picture: '/static/frontend7-icons/report-definition.png', label: '产品说明', route: PRODUCT_NOTE },
    { picture: '/static/learn/ic-review.png', label: '学习提醒', route: '/pages/profile/remind' },
    { picture: '/static/menu/settings.png', label: '词汇设置', route: '/pages/practice/settings' },
    { picture: '/static/menu/security.png', label: '账号安全', route: '/pages/profile/security' },
    { picture: '/static/frontend7-icons/customer-service.png', label: '联系我们', route: '/pages/profile/contact' },
    { picture: '/static/menu/about.png', label: '关于我们', route: '/pages/profile/about' },
  ],
];

/** The same for everybody; `count` names the figure of today's answer. */
export const todayTasks = [
  { picture: '/static/frontend7-icons/task-new.png', label: '学习 30 个单词', count: 'new_learn', goal: 30 },
  { picture: '/static/frontend7-icons/task-review.png', label: '复习 10 个单词', count: 'reviewed', goal: 10 },
  { picture: '/static/learn/ic-dictation.png', label: '听写 5 题', count: 'quiz_count', goal: 5 },
] as const;
