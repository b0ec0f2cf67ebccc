/** Brings WeChat to the front. The one address of another app that `openOutside` takes. */
export const WECHAT_LINK = 'weixin://';
