import type { AppUpdateOffer } from '../../../contract/site';
import { recordOf } from '../records/fields';
import { textOf } from '../text/textOf';

export interface HotUpdateOffer {
  isAvailable: boolean;
  versionCode: number;
  versionName: string;
  releaseNotes: string;
  /** The learner cannot put it off. */
  isForced: boolean;
  packageUrl: string;
  /** Bytes; 0 when it is not known. */
  packageSize: number;
  /** In lower case. Without it nothing is installed. */
  packageSha1: string;
}

export function readHotUpdateOffer(data: unknown): HotUpdateOffer {
  const offer = recordOf<AppUpdateOffer>(data);
  return {
    isAvailable: Number(offer.update_available) === 1,
    versionCode: Number(offer.version_code) || 0,
    versionName: textOf(offer.version_name),
    releaseNotes: textOf(offer.release_notes).trim(),
    isForced: Number(offer.force_update) === 1,
    packageUrl: textOf(offer.package_url),
    packageSize: Math.max(0, Number(offer.package_size) || 0),
    packageSha1: textOf(offer.package_sha1).toLowerCase(),
  };
}
