import type { ApiEnvelope } from '../../../contract/envelope';
import { platform } from '../../../platform/current';
import { describeLoadError } from '../../api/request/loadError';
import { Latest } from '../async/latest';
import { readToken } from '../login/storedLogin';
import { type FieldsOf, isRecord, recordOf } from '../records/fields';

interface SettingSource<Setting> {
  /** For the log. */
  name: string;
  defaults: Setting;
  get(): Promise<ApiEnvelope>;
  /** Of the changed fields alone. */
  save(patch: Partial<Setting>): Promise<unknown>;
  read(answered: FieldsOf<Setting>, shown: Setting): Setting;
  saveErrorText(failure: unknown): string;
}

/**
 * A record of the server that pages edit. A change shows at once and is saved by one request at a time; what changes meanwhile goes out
 * together in the next. All of it belongs to one login: under another, nothing that waits is sent and no answer is taken. There is one of each
 * for the whole app, which lies in the `data` of its pages: a change may be under way while its page is left and opened again.
 */
export class ServerSetting<Setting extends object> {
  values: Setting;
  /** The server has told what it holds; before that nothing can be changed. */
  ready = false;
  loading = false;
  /** Why the last load failed; empty when it did not. */
  failure = '';
  /** Changed and not yet sent, or sent in vain. */
  pending: Partial<Setting> | null = null;
  saving = false;

  private token = '';
  private logins = 0;
  private readonly loads = new Latest({ anyLogin: true });
  private changes = 0;

  constructor(private readonly source: SettingSource<Setting>) {
    this.values = { ...source.defaults };
  }

  /** Starts afresh when somebody else is logged in by now. Answers whether anybody is. */
  followLogin(): boolean {
    const token = readToken(platform.storage);
    if (token !== this.token) {
      this.logins += 1;
      Object.assign(this, { token, ready: false, loading: false, failure: '', pending: null, saving: false });
      this.values = { ...this.source.defaults };
    }
    return token !== '';
  }

  /** What the server says gives way to every change that it may not have seen. */
  async load(): Promise<void> {
    this.followLogin();
    const isSameLogin = this.watchLogin();
    const isNewest = this.loads.begin();
    const isLatest = () => isSameLogin() && isNewest();
    const { changes } = this;
    const wasUnsaved = this.saving || this.pending !== null;
    this.loading = true;
    this.failure = '';
    try {
      const { setting } = recordOf<{ setting: Setting }>((await this.source.get()).data);
      if (!isRecord<Setting>(setting)) throw new Error('invalid_setting_response');
      if (!isLatest()) return;
      if (!wasUnsaved && changes === this.changes) this.values = this.source.read(setting, this.values);
      this.ready = true;
    } catch (error) {
      console.error(`获取${this.source.name}失败`, error);
      if (isNewest() && changes === this.changes) this.failure = describeLoadError(error);
    } finally {
      if (isNewest()) this.loading = false;
    }
  }

  change(patch: Partial<Setting>): void {
    if (!this.ready || !this.watchLogin()()) return;
    this.values = { ...this.values, ...patch };
    this.pending = { ...this.pending, ...patch };
    this.changes += 1;
    void this.flush();
  }

  /** Sends what waits. A patch that fails waits again, beneath newer changes; only when there are none is the learner told. */
  async flush(): Promise<void> {
    const isSameLogin = this.watchLogin();
    if (this.saving || !isSameLogin()) return;
    this.saving = true;
    while (this.pending) {
      const patch: Partial<Setting> = this.pending;
      const { changes } = this;
      this.pending = null;
      try {
        await this.source.save(patch);
        if (!isSameLogin()) return;
      } catch (error) {
        if (!isSameLogin()) return;
        console.error(`保存${this.source.name}失败`, error);
        this.pending = Object.assign({}, patch, this.pending);
        if (changes !== this.changes) continue;
        platform.ui.toast({ title: this.source.saveErrorText(error) });
        break;
      }
    }
    this.saving = false;
  }

  private watchLogin(): () => boolean {
    const { logins } = this;
    return () => logins === this.logins && this.token !== '' && this.token === readToken(platform.storage);
  }
}
