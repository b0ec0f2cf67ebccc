import type { JWTVerifyGetKey } from 'jose';

export interface WechatProvider {
  /** The lasting id of the person who got this one-time code; nothing for a code that is unknown, used or old. */
  redeem(code: string): Promise<string | undefined>;
}

export interface AppleProvider {
  issuer: string;
  /** The app that its identity tokens are made for. */
  audience: string;
  publicKey: JWTVerifyGetKey;
}

/** Who else vouches for a learner. A local install has nobody, and says so. */
export interface IdentityProviders {
  wechat?: WechatProvider;
  apple?: AppleProvider;
}
