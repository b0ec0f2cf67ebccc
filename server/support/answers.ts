import type { SupportQuestion } from '../../contract/support';

export const WELCOME = '你好，欢迎使用 Varnelo！请选择一个常见问题，或者直接写下你遇到的情况。';

/** For what a learner writes in their own words. A person answers later, with the operator's command. */
const RECEIVED = '留言已收到。客服看到后会在这里回复，有新回复时底部的“资讯”会出现红点。';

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
    answer: '在“刷词”页打开学习设置，选择每天的新词数量和学习顺序，保存后马上生效。',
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
    answer: '学习记录保存在账号里。换一台设备，用同一个手机号登录，就能接着学。',
  },
];

export const hotQuestions: SupportQuestion[] = answers.map(({ id, title }) => ({ id, title }));

export const automaticAnswer = (questionId?: number): string =>
  answers.find(({ id }) => id === questionId)?.answer ?? RECEIVED;
