/*
 * Turns account actions into requests, mostly by naming the arguments as the server's fields and
 * passing the envelope or the rejection straight on. Reading the user's record is the exception:
 * it runs under a guard that works on the stored login, and then starts a refresh of the learning
 * dashboard. Logging in here only returns the answer; storing the token is left to the caller.
 */
import { platform } from '../../platform/current';
import { refreshLearningDashboard } from '../utils/learning/prewarm';
import { userInfoRefreshGuard } from '../utils/login/userInfoRefresh';
import { apiGet, apiPost, type Parameters, type RequestOptions } from './request/request';
import { workbookApi } from './workbookApi';

/** What a text message with a code is asked for. */
export type SmsEvent = 'mobilelogin' | 'resetpwd' | 'changepwd' | 'bind';

/**
 * Logging in and binding send both fields, unbinding only `platform`.
 */
const wechat = { platform: 'wechat', apptype: 'app' } as const;

/** Account: logging in, profile, bindings, devices. */
export const userApi = {
  sendSms: (mobile: string, event: SmsEvent = 'mobilelogin') => apiPost('/sms/send', { mobile, event }),
  mobileLogin: (mobile: string, captcha: string) => apiPost('/user/mobilelogin', { mobile, captcha }),
  // No toast appears for a wrong password or a lost connection, so the login page has to show the
  // failure.
  passwordLogin: (account: string, password: string) => apiPost('/user/login', { account, password }, { silent: true }),
  resetPassword: (mobile: string, captcha: string, newpassword: string) =>
    apiPost('/user/resetpwd', { type: 'mobile', mobile, captcha, newpassword }),
  // No mobile number goes along, unlike in `resetPassword`; besides the code and the password
  // there is only the token header.
  setPasswordBySms: (captcha: string, newpassword: string) => apiPost('/user/setpwd', { captcha, newpassword }),
  appleChallenge: () => apiPost('/user/applechallenge'),
  appleLogin: (challenge_id: string, identity_token: string) =>
    apiPost('/user/applelogin', { challenge_id, identity_token }),
  // Empty values are left out of the body: with a code alone it holds `code`, `platform` and
  // `apptype`. The default `{}` allows a call without a second argument.
  wechatLogin: (code: string, { mobile = '', captcha = '' } = {}) =>
    apiPost('/user/wechatlogin', {
      code,
      ...wechat,
      ...(mobile && { mobile }),
      ...(captcha && { captcha }),
    }),
  bindWechat: (code: string) => apiPost('/user/bindwechat', { code, ...wechat }),
  unbindWechat: () => apiPost('/user/unbindwechat', { platform: wechat.platform }),
  logout: (options?: RequestOptions) => apiPost('/user/logout', {}, options),
  requestAccountDeletion: (confirmation: string) => apiPost('/feedback/requestAccountDeletion', { confirmation }),

  /** Stores the refreshed record, when it still belongs to this login, and lets the vocabulary side follow. */
  async getUserInfo() {
    // The request is handed over as a function, so the guard decides when it starts. If it
    // rejects, the dashboard is not refreshed.
    const envelope = await userInfoRefreshGuard(() => apiGet('/user/index'), platform.storage);
    // Not awaited, so the caller gets the envelope without waiting for the vocabulary data.
    void refreshLearningDashboard(workbookApi, platform.storage);
    return envelope;
  },
  stats: () => apiGet('/user/stats'),
  todayTask: () => apiGet('/user/todayTask'),
  achievements: () => apiGet('/achievement/list'),
  updateUserInfo: (profile: Parameters) => apiPost('/user/profile', profile),
  bindPhone: (binding: Parameters) => apiPost('/user/bindphone', binding),
  // The same endpoint as `sendSms`, but the default event is binding a number, not logging in. A
  // code for another purpose needs its event passed.
  sendSmsCode: (mobile: string, event: SmsEvent = 'bind') => apiPost('/sms/send', { mobile, event }),
  sendEmailCode: (email: string, event = 'changeemail') => apiPost('/ems/send', { email, event }),
  changeEmail: (change: Parameters) => apiPost('/user/changeemail', change),
  loginLog: (params: Parameters = {}) => apiGet('/user/loginLog', params),
  getDevices: () => apiGet('/user/devices'),
  kickDevice: (id: number) => apiPost('/user/kickDevice', { id }),
  notifySettingGet: () => apiGet('/user/notifySettingGet'),
  notifySettingSave: (setting: Parameters) => apiPost('/user/notifySettingSave', setting),

  // Our server has no endpoint for these, and no page calls them.
  changePassword: (change: Parameters) => apiPost('/user/changepwd', change),
};
