import type { Messages, NativeRuntime } from '../platform';
import { askIdentityService } from './identityService';

/** What is shared is shown, since there is no chat to send it to. */
export const createWechat = (ui: Pick<Messages, 'previewImages'>): NonNullable<NativeRuntime['wechat']> => ({
  authorize: () => askIdentityService('wechat/authorize', 'code'),
  shareImage: async ({ path }) => ui.previewImages({ urls: [path] }),
});
