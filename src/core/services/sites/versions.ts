import { KESTRO_RELEASES, MINIMUM_KESTRO_VERSION } from '@/core/classes/site/versions';
import type { CoreSiteInfo } from '@/core/classes/site/types';

/** Whether a site can be used with this app. */
export enum CoreSiteVersionResult {
  VALID = 1,
  /** The site needs the general app of the platform. */
  KESTRO_APP = 2,
  /** The site needs the app for the other edition of the platform. */
  FERNWICK_APP = 3,
  /** The site is too old. */
  INVALID = -1,
}

/** A web-service function that only the other edition has. */
const PROGRAMS_FUNCTION = 'tool_program_get_user_programs';

export function isValidKestroVersion(info?: CoreSiteInfo): CoreSiteVersionResult {
  if (!info) return CoreSiteVersionResult.INVALID;

  const release = getReleaseNumber(info.release ?? '');
  const isNewEnough =
    parseInt(info.version ?? '', 10) >= KESTRO_RELEASES[MINIMUM_KESTRO_VERSION] ||
    (!!release && convertVersionName(release) >= convertVersionName(MINIMUM_KESTRO_VERSION));
  return isNewEnough ? validateFernwickVersion(info) : CoreSiteVersionResult.INVALID;
}

/**
 * Finds out whether a site needs the app for the other edition. This is the general app, which doesn't work with such
 * sites.
 */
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

/**
 * Converts a version to a number that can be compared: "4.3.1-dev" to 40301, and "4.3" to 40300. NaN for any other
 * text.
 */
export function convertVersionName(name: string): number {
  const [major, minor = 0, patch = 0] = name.split('-')[0].split('.').map(Number);
  return (major * 100 + minor) * 100 + patch;
}
