export interface CardStateView {
  title: string;
  text: string;
  action: string;
  actionLabel?: string;
}

/** What stands in the card's place when there is none. */
export const cardStates = {
  load_failed: {
    title: '词条加载失败',
    text: '',
    action: '重新加载',
  },
  listen_pending: {
    title: '待补充数据',
    text: '该单词的完整词条正在补充，补充后再次点词即可查看。',
    action: '',
  },
  preview_expired: {
    title: '临时词卡已失效',
    text: '请重新搜索，AI 参考内容仅在当前账号本次查询中可见。',
    action: '',
  },
  select_candidate: {
    title: '请选择上方搜索结果',
    text: '词库暂无完全匹配，可点击关联词查看词卡。',
    action: '',
  },
  request_failed: {
    title: '暂时无法查询该词条',
    text: '当前服务暂不可用，请稍后重新查询。',
    action: '重新查询',
    actionLabel: '重新查询词条收录状态',
  },
} as const satisfies Record<string, CardStateView>;

/** "asking" while a word that the dictionary doesn't hold is looked up everywhere else. */
export type CardState = 'loading' | 'asking' | 'card' | keyof typeof cardStates;
