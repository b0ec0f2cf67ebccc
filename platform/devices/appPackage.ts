import type { Device, NativeRuntime } from '../platform';
import { createView } from './nativeView';
import { installer } from './installer';

/** The app as if it had been installed from a package. */
export function simulatedPackage(
  device: Device,
): Pick<NativeRuntime, 'appPackage' | 'installer' | 'createView' | 'resolvePath'> {
  const appPackage = () => {
    const { appVersion: versionName, appVersionCode: versionCode } = device.systemInfo();
    return { id: 'app.varnelo', versionName, versionCode };
  };
  return { appPackage, installer, createView, resolvePath: (path) => path };
}
