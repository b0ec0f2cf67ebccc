/*
 * Holds the fixed texts of support: a greeting, common questions with their answers, and a receipt
 * for everything else. A phone gets the ids and titles from hotQuestions, and the id of a chosen
 * question leads automaticAnswer to its text.
 */
import type { SupportQuestion } from '../../contract/support';

export const WELCOME = '你好，欢迎使用 Varnelo！请选择一个常见问题，或者直接写下你遇到的情况。';

/** For what a learner writes in their own words. A person answers later, with the operator's command. */
const RECEIVED = '留言已收到。客服看到后会在这里回复，有新回复时底部的“资讯”会出现红点。';

/**
 * Ids must be unique, as the lookup takes the first match. The answers quote button names, point
 * amounts and order rules, so a change to one of those needs a change of the text here.
 */
const answers: (SupportQuestion & { answer: string })[] = [
  {
    id: 1,
    title: '忘记密码怎么办？',
    answer:
      '在登录页点“账号密码登录”，再点“忘记密码 / 首次设置密码”，用手机验证码就能设置新密码。也可以直接用验证码登录。',
  },
  {
    id: 2,
    title: '怎样调整每天背多少单词？',
    answer: '在“刷词”页点上方的“设置”，选择“每日学习多少词”和“背词排序”，再点“保存设置”。',
  },
  {
    id: 3,
    title: '单词没有声音怎么办？',
    answer: '请先确认设备没有静音、网络连接正常，再点一次喇叭图标。如果只有某个单词没有声音，请把这个单词发给我们。',
  },
  {
    id: 4,
    title: '发现词条或题目有错误怎么办？',
    answer: '谢谢你的细心！请把单词或题目和你认为正确的内容发给我们，也可以附上一张截图。',
  },
  {
    id: 5,
    title: '学习记录保存在哪里？',
    answer:
      '学习记录保存在账号里。换一台设备，连接同一台服务器，用同一个手机号登录，就能接着学。跟读录音只保存在录下它的那台设备上。',
  },
  {
    id: 6,
    title: '怎样获得积分？',
    answer:
      '每天第一次背词、复习或答题得 5 分，完成“学习任务”里的“背新词”或“复习巩固”得 10 分，答满 5 道题、跟读听满 2 分钟各得 5 分。解锁成就、赢得 PK、录音被别人点赞、回答被选为最佳答案也有积分。积分不会过期。',
  },
  {
    id: 7,
    title: '积分可以兑换什么？',
    answer:
      '在“资讯”页点“积分兑换”，有学习资料、头像框、优惠券和实物周边。打开商品，点“立即购买”，再点“立即兑换”；资料全文会发到消息中心，也能在商品页里读到。更多头像框在“编辑资料 › 修改头像框”里。标着现金价格的是示例商品，目前不能购买。',
  },
  {
    id: 8,
    title: '订单在哪里看，能取消吗？',
    answer:
      '在“资讯”页点“我的”，再点“全部订单”。实物订单在商家接单以前可以取消，积分全部退回；接单以后、发货以前，可以修改地址和提醒发货。',
  },
  {
    id: 9,
    title: '怎样申请退换？',
    answer:
      '在“资讯”页点“我的”，再点“售后”和“申请退货”，选择订单和原因。商家还没接单的订单不在其中，直接取消就好。处理结果会发到消息中心，也可以在“售后记录”里查看；退款完成后，积分会退回账号。',
  },
  {
    id: 10,
    title: '怎样注销账号？',
    answer:
      '在“查词”页打开侧边菜单，进入“设置”，点“注销账号”提交申请，由运营者处理。还有没收到的商品或没办完的售后时，要等它们结束。注销后，学习记录、积分和发布的内容都会被删除，无法恢复。',
  },
];

/**
 * Leaves the answers out: the list carries just what is needed to choose a question.
 */
export const hotQuestions: SupportQuestion[] = answers.map(({ id, title }) => ({ id, title }));

/** `settled` when nothing is left for a person to say. */
export function automaticAnswer(questionId?: number): { text: string; settled: boolean } {
  // No entry has an undefined id, so a message without a question and one with an unknown id both
  // get the receipt, unsettled. Id 3 gets its answer and is settled.
  const known = answers.find(({ id }) => id === questionId);
  return { text: known?.answer ?? RECEIVED, settled: known !== undefined };
}
