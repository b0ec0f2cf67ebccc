/** The learner's own account, as `/user/index` and every login answer tell it. */
export interface UserInfo {
  /** Always the same number as `id`. */
  user_id: number;
  id: number;
  username: string;
  nickname: string;
  /** Path below the media origin, or empty; `avatar_full` says the same. */
  avatar: string;
  avatar_full: string;
  mobile: string;
  mobile_masked: string;
  has_password: 0 | 1;
  bio: string;
  learning_goal: string;
  /** 0 not said, 1 male, 2 female. */
  gender: 0 | 1 | 2;
  /** `2000-01-31`, or empty. */
  birthday: string;
  /** Unix seconds of the last change. */
  updatetime: number;
}

export interface LoginAnswer {
  userinfo: UserInfo & { token: string };
}

export interface UserIndexAnswer {
  userinfo: UserInfo;
  third: { wechat_bound: 0 | 1 };
}

export type LoginType = 'mobile' | 'password' | 'wechat' | 'apple';

export interface DeviceSession {
  id: number;
  device: string;
  ip: string;
  /** Unix seconds of the login. */
  createtime: number;
  is_current: 0 | 1;
}

export interface LoginLogEntry {
  id: number;
  device: string;
  ip: string;
  login_type: LoginType;
  createtime: number;
}
