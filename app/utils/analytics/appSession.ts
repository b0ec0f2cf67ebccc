import type { KeyValueStore } from '../../../platform/platform';
import { recordOf } from '../records/fields';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';
import { makeAnalyticsId } from './analyticsEvent';

interface AnalyticsSession {
  app_session_id: string;
  /** Milliseconds, as the two below. */
  started_at: number;
  last_show_at: number;
  /** 0 while the app is in front. */
  last_hide_at: number;
}

/** Who comes back within this time goes on with the same session. */
const MAX_BREAK_MS = 30 * 60_000;

/** One visit to the app. It is stored for each user, and outlives a short absence and a restart. */
export class AppSession {
  id = '';
  #user = '';

  constructor(private readonly storage: Pick<KeyValueStore, 'get' | 'set'>) {}

  resolve(user: string, now: number): 'resumed' | 'new' {
    const stored = this.#read(user);
    const { app_session_id: id, last_hide_at: hiddenAt = 0 } = stored;
    const resumes = Boolean(id) && (!hiddenAt || now - hiddenAt <= MAX_BREAK_MS);
    this.id = resumes && id ? id : makeAnalyticsId('sess', now);
    this.#user = user;
    const session = { ...(resumes ? stored : { started_at: now }), app_session_id: this.id };
    this.#write(user, { ...session, last_show_at: now, last_hide_at: 0 });
    return resumes ? 'resumed' : 'new';
  }

  /** A session that began under another user is not handed on to this one. */
  hide(user: string, now: number): void {
    if (!this.id || !user || user !== this.#user) return;
    this.#write(user, { ...this.#read(user), app_session_id: this.id, last_hide_at: now });
  }

  #read(user: string): Partial<AnalyticsSession> {
    const stored = safeGetStorage(this.storage, keyOf(user));
    return recordOf(stored);
  }

  #write(user: string, session: Partial<AnalyticsSession>): void {
    safeSetStorage(this.storage, keyOf(user), session);
  }
}

const keyOf = (user: string): string => `analytics_session_v1_u${user}`;
