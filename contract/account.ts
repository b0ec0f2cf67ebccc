import type { AvatarFrameSelection } from './avatarFrame';

/** What a learner types to have the account deleted. */
export const DELETION_WORD = '注销账号';

/** The learner's own account. */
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
  email: string;
  email_masked: string;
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

/** As `/user/index` and every login answer tell it. */
export interface UserRecord extends UserInfo {
  /** Empty for no frame. */
  avatar_frame_url: string;
  avatar_frame_selection: AvatarFrameSelection;
  /** 1 to 10, by the points ever earned. */
  level: number;
  /** Such as "N5 学习中". */
  level_name: string;
}

export interface UserStats {
  /** Both are the study days in a row. */
  successions: number;
  streak_days: number;
  learned_words: number;
  /** By words, of all time; 0 without a place. */
  ranking: number;
  achievement_count: number;
}

export interface TodayTask {
  new_learn: number;
  reviewed: number;
  /** Answers in dictations. */
  quiz_count: number;
}

/** The request to have the account deleted, which an operator answers. */
export interface DeletionRequest {
  id: number;
  status: 'pending';
}

export interface LoginAnswer {
  userinfo: UserRecord & { token: string };
}

/** Good for one try. */
export interface AppleChallenge {
  challenge_id: string;
  nonce: string;
}

/** Of a WeChat account that nobody has: it is to be bound to a number first. */
export interface BindRequired {
  bind_required: 1;
}

export interface UserIndexAnswer {
  userinfo: UserRecord;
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
