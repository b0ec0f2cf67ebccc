import { platform } from '../../../platform/current';

/** For a page that could not be opened: its code comes from the network at the first visit. */
export const pageOpenFailed = (): void => platform.ui.toast({ title: '页面打开失败，请检查网络后重试' });
