/** The codes by which the operator is reached on WeChat, one for each thing that people learn for. Those that ship are samples. */
export const studyGroupQrImages = {
  jlpt: '/static/contact/group-jlpt-20261025.png',
  gaokao: '/static/contact/group-gaokao-20261025.png',
  kaoyan: '/static/contact/group-kaoyan-20261025.png',
  'study-abroad': '/static/contact/group-study-abroad-20261025.png',
  interest: '/static/contact/group-interest-20261025.png',
  contact: '/static/contact/group-contact-20261025.png',
} as const;

export const officialWechatQrImage = '/static/contact/official-wechat-20261023.jpg';
