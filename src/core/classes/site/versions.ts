/** The oldest release that the app works with. */
export const MINIMUM_KESTRO_VERSION = '3.5';

/** The first version number of each release, oldest first. */
export const KESTRO_RELEASES: Record<string, number> = {
  '3.5': 2018051700,
  '3.6': 2018120300,
  '3.7': 2019052000,
  '3.8': 2019111800,
  '3.9': 2020061500,
  '3.10': 2020110900,
  '3.11': 2021051700,
  '4.0': 2022041900,
  '4.1': 2022112800,
  '4.2': 2023042400,
  '4.3': 2023100900,
};

// Objects keep the order of their keys unless these are whole numbers, so this has the order of the table above.
const RELEASES = Object.keys(KESTRO_RELEASES);

/** The first two numbers of a release: "3.9.2" belongs to "3.9", and "4" is "4.0". */
export function majorAndMinor(release: string): string | undefined {
  const match = /(\d+)(?:\.(\d+))?/.exec(release);
  return match ? `${match[1]}.${match[2] ?? '0'}` : undefined;
}

/**
 * The first version number of a release. A release that the app doesn't know counts as the newest, and any other text
 * as 0.
 */
export function releaseNumber(release: string): number {
  const major = majorAndMinor(release);
  if (!major) return 0;
  return KESTRO_RELEASES[major] ?? KESTRO_RELEASES[RELEASES[RELEASES.length - 1]];
}

/**
 * The first version number of the release after this one. The newest release has no next one, so its own number is
 * answered.
 */
export function nextReleaseNumber(release: string): number | undefined {
  const index = RELEASES.indexOf(majorAndMinor(release) ?? '');
  if (index < 0) return undefined;
  return KESTRO_RELEASES[RELEASES[index + 1] ?? RELEASES[index]];
}

/**
 * Whether a site with this version has something that was added in a release. When it was also added to older releases,
 * give all of them: `['3.6.5', '3.7.1', '3.8']` means any 3.6, any 3.7, and everything from 3.8 on.
 */
export function versionIsAtLeast(version: number, releases: string | string[]): boolean {
  if (typeof releases === 'string') return version >= releaseNumber(releases);

  return releases.some((release, index) => {
    if (version < releaseNumber(release)) return false;
    return index === releases.length - 1 || version < (nextReleaseNumber(release) ?? -Infinity);
  });
}
