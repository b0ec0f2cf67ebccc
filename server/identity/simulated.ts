/*
 * Signs a phone frame in without either outside service, on codes and tokens made in this process.
 * A WeChat code is put into a map by `authorizeWechat` and taken out again by `redeem`, while an
 * Apple token is signed with a private key whose public half `apple.publicKey` hands to the
 * verifier. Both name a subject hashed from the frame, so the same frame stays the same person
 * after a restart. The key survives in a file, the codes only in memory.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { exportJWK, generateKeyPair, importJWK, SignJWT, type CryptoKey, type JWK } from 'jose';
import { seconds, type Clock } from '../clock';
import { sha256 } from '../sha256';
import type { AppleProvider, IdentityProviders, WechatProvider } from './providers';

const CODE_VALID_MS = 5 * 60_000;
/**
 * Seconds, because JWT times are counted in them; the lifetime of a code above is in milliseconds
 * like the clock.
 */
const TOKEN_VALID_SECONDS = 600;
const ALGORITHM = 'ES256';

/**
 * Stands in for WeChat and Apple on development builds. The person is the phone frame that asks, so that every browser is somebody else; what
 * comes back is checked exactly as an answer of the real ones would be.
 */
export class SimulatedIdentities implements IdentityProviders {
  readonly #codes = new Map<string, { subject: string; until: number }>();
  /**
   * Holds the promise rather than the keys, so that calls arriving together share one load and
   * cannot each write a key file.
   */
  #appleKey?: Promise<{ privateKey: CryptoKey; publicKey: CryptoKey }>;

  constructor(
    private readonly clock: Clock,
    private readonly folder: string,
  ) {}

  readonly wechat: WechatProvider = {
    redeem: async (code) => {
      const issued = this.#codes.get(code);
      // Goes before the expiry check, so a second try finds nothing, whether the first came in
      // time or late.
      this.#codes.delete(code);
      return issued && issued.until > this.clock.now() ? issued.subject : undefined;
    },
  };

  readonly apple: AppleProvider = {
    issuer: 'urn:varnelo:simulated-apple',
    audience: 'varnelo',
    publicKey: async () => (await this.#keys()).publicKey,
  };

  authorizeWechat(frame: string): string {
    // Drops codes that nobody redeemed, which would otherwise stay in the map.
    for (const [code, { until }] of this.#codes) if (until <= this.clock.now()) this.#codes.delete(code);
    const code = randomBytes(16).toString('hex');
    this.#codes.set(code, { subject: subjectOf('wechat', frame), until: this.clock.now() + CODE_VALID_MS });
    return code;
  }

  async authorizeApple(frame: string, nonce: string): Promise<string> {
    const now = seconds(this.clock);
    return new SignJWT({ nonce })
      .setProtectedHeader({ alg: ALGORITHM })
      .setIssuer(this.apple.issuer)
      .setAudience(this.apple.audience)
      .setSubject(subjectOf('apple', frame))
      .setIssuedAt(now)
      .setExpirationTime(now + TOKEN_VALID_SECONDS)
      .sign((await this.#keys()).privateKey);
  }

  #keys(): Promise<{ privateKey: CryptoKey; publicKey: CryptoKey }> {
    return (this.#appleKey ??= this.#loadKeys());
  }

  async #loadKeys(): Promise<{ privateKey: CryptoKey; publicKey: CryptoKey }> {
    const file = join(this.folder, 'simulated-apple.json');
    if (!existsSync(file)) {
      // `exportJWK` fails on a private key that is not extractable.
      const { privateKey } = await generateKeyPair(ALGORITHM, { extractable: true });
      mkdirSync(this.folder, { recursive: true });
      writeFileSync(file, JSON.stringify(await exportJWK(privateKey)), { mode: 0o600 });
    }
    // `d` is the private part of the key; what is left is the public one.
    const { d, ...open } = JSON.parse(readFileSync(file, 'utf8')) as JWK;
    return {
      privateKey: (await importJWK({ ...open, d }, ALGORITHM)) as CryptoKey,
      publicKey: (await importJWK(open, ALGORITHM)) as CryptoKey,
    };
  }
}

/**
 * The prefix gives one frame different ids at the two providers.
 */
const subjectOf = (provider: string, frame: string): string => sha256(`${provider}:${frame}`).slice(0, 32);
