import type { NativeRuntime, SystemInfo } from '../platform';

/** What a simulated system changes about the phone that the browser makes. */
export interface SimulatedDevice {
  system: Pick<SystemInfo, 'platform' | 'osName' | 'osVersion' | 'system' | 'brand'>;
  native: NativeRuntime;
}
