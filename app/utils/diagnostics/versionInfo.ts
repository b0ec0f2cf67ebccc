import { platform } from '../../../platform/current';
import { apiBaseUrl, appVersion } from '../../config';
import { textOf } from '../text/textOf';

export const buildInfo = {
  versionName: appVersion.name as string,
  versionCode: appVersion.code as string,
  apiEnv: new URL(apiBaseUrl).hostname,
  releaseBuild: import.meta.env.PROD,
};

interface VersionInfo {
  versionName: string;
  versionCode: string;
  /** As the phone says; empty when it does not. */
  runtimeVersionName: string;
  runtimeVersionCode: string;
  buildSha: string;
  buildTime: string;
  apiEnv: string;
}

const MAX_LENGTH = 128;

/** Also a placeholder that a build left unfilled counts as missing. */
function cleanBuildValue(value: unknown, fallback = ''): string {
  const text = textOf(value).trim();
  return text && !/^__.+__$/.test(text) ? text.slice(0, MAX_LENGTH) : fallback;
}

/** A release knows its own version best: after an update the phone may still tell the one that was installed from the store. */
export function readVersionInfo(build: typeof buildInfo = buildInfo): VersionInfo {
  const { appVersion: systemName, appVersionCode: systemCode } = platform.device.systemInfo();
  const mark = platform.device.buildMark;
  const installed = platform.native?.appPackage?.();
  const runtimeVersionName = cleanBuildValue(installed?.versionName, cleanBuildValue(systemName));
  const runtimeVersionCode = cleanBuildValue(installed?.versionCode, cleanBuildValue(systemCode));
  const choose = (built: string, runtime: string, fallback: string): string => {
    const own = cleanBuildValue(built);
    return (build.releaseBuild ? own || runtime : runtime || own) || fallback;
  };
  return {
    versionName: choose(build.versionName, runtimeVersionName, '未知版本'),
    versionCode: choose(build.versionCode, runtimeVersionCode, '未知构建号'),
    runtimeVersionName,
    runtimeVersionCode,
    buildSha: cleanBuildValue(mark?.revision, '待构建注入'),
    buildTime: cleanBuildValue(mark?.time, '待构建注入'),
    apiEnv: cleanBuildValue(build.apiEnv, '未标注'),
  };
}
