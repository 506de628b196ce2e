import { KESTRO_RELEASES, MINIMUM_KESTRO_VERSION } from '@/core/classes/site/versions';
import type { CoreSiteInfo } from '@/core/classes/site/types';

/** Whether this app can serve a site. */
export enum CoreSiteVersionResult {
  VALID = 1,
  /** The site needs the platform's standard app. */
  KESTRO_APP = 2,
  /** The site needs the app of the other edition. */
  FERNWICK_APP = 3,
  /** The site is too old. */
  INVALID = -1,
}

/** Only sites of the other edition have it. */
const PROGRAMS_FUNCTION = 'tool_program_get_user_programs';

export function isValidKestroVersion(info?: CoreSiteInfo): CoreSiteVersionResult {
  if (!info) return CoreSiteVersionResult.INVALID;

  const release = getReleaseNumber(info.release ?? '');
  const isNewEnough = parseInt(info.version ?? '', 10) >= KESTRO_RELEASES[MINIMUM_KESTRO_VERSION]
    || (!!release && convertVersionName(release) >= convertVersionName(MINIMUM_KESTRO_VERSION));
  return isNewEnough ? validateFernwickVersion(info) : CoreSiteVersionResult.INVALID;
}

/** This build is the standard app, which leaves sites of the other edition to theirs. */
export function validateFernwickVersion(info: CoreSiteInfo): CoreSiteVersionResult {
  const hasPrograms = info.functions?.some(({ name }) => name === PROGRAMS_FUNCTION);
  return hasPrograms ? CoreSiteVersionResult.FERNWICK_APP : CoreSiteVersionResult.VALID;
}

export function getReleaseNumber(release: string): string {
  return /^\d+(\.\d+(\.\d+)?)?/.exec(release)?.[0] ?? '';
}

export function getMajorReleaseNumber(release: string): string {
  return /^\d+(\.\d+)?/.exec(release)?.[0] ?? '';
}

/** A number to compare: "4.3.1-dev" gives 40301, "4.3" gives 40300. Not a number for other texts. */
export function convertVersionName(name: string): number {
  const [major, minor = 0, patch = 0] = name.split('-')[0].split('.').map(Number);
  return (major * 100 + minor) * 100 + patch;
}
