/*
 * Holds how each loop mode is shown, which modes three kinds of player offer, and the choice kept
 * per account and material. `storedLoopMode` builds its storage key when it is called, and the
 * `read` and `write` it returns share that key.
 */
import type { UserInfo } from '../../../../contract/account';
import { platform } from '../../../../platform/current';
import { parsed, recordOf, textIn } from '../../records/fields';
import { idInAddress } from '../../records/positiveId';
import { safeGetStorage, safeSetStorage } from '../../storage/safeStorage';

export interface LoopModeMeta {
  icon: string;
  badge: string;
  label: string;
  active: boolean;
}

/**
 * `satisfies` checks every entry and still keeps the literal keys, from which `LoopMode` is made:
 * a new mode has to be entered here first.
 */
export const listenLoopModeMeta = {
  none: { icon: 'repeat', badge: '', label: '不循环', active: false },
  list: { icon: 'repeat', badge: '全', label: '列表循环', active: true },
  single: { icon: 'repeat', badge: '1', label: '单句循环', active: true },
  singleLong: { icon: 'repeat', badge: '全', label: '整段循环', active: true },
  sentence: { icon: 'repeat', badge: '1', label: '整句循环', active: true },
  random: { icon: 'shuffle', badge: '', label: '随机播放', active: true },
} as const satisfies Record<string, LoopModeMeta>;

type LoopMode = keyof typeof listenLoopModeMeta;

export const loopModeMetaOf = (mode: LoopMode): LoopModeMeta => listenLoopModeMeta[mode];

export const recordFlowLoopModes = ['single', 'list', 'random'] as const;
export const articleLoopModes = ['none', 'list', 'single', 'random'] as const;
export const videoLoopModes = ['none', 'single', 'sentence'] as const;

/** Any of `count` places but this one, each as likely as the next; 0 where there is no other. */
export const randomOther = (index: number, count: number): number =>
  count > 1 ? (index + 1 + Math.floor(Math.random() * (count - 1))) % count : 0;

/** The loop mode that this account has chosen for one material on this phone. Without a `material` nothing is kept. */
export function storedLoopMode<Mode extends LoopMode>(player: string, material: string, modes: readonly Mode[]) {
  // Read once: a `read` or `write` held across a change of account goes on with the old account's
  // key.
  const account = idInAddress(textIn(recordOf<UserInfo>(parsed(safeGetStorage(platform.storage, 'userInfo'))), 'id'));
  // Player `article`, account 7 and material `12` give `article_loop_v1_u7_12`. An empty material
  // leaves the key empty, which turns both methods off.
  const loopPreferenceKey = material && `${player}_loop_v1_u${account}_${material}`;
  return {
    read(): Mode | undefined {
      const stored = loopPreferenceKey && safeGetStorage(platform.storage, loopPreferenceKey);
      // A stored value that is not among `modes` gives `undefined`, as a missing one does.
      return modes.find((mode) => mode === stored);
    },
    write(mode: Mode): void {
      if (loopPreferenceKey) safeSetStorage(platform.storage, loopPreferenceKey, mode);
    },
  };
}
