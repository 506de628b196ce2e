/*
 * Checks how version and release decide whether a site can be used, and the parsing of releases on
 * which that decision rests.
 */
import { describe, expect, it } from 'vitest';
import type { CoreSiteInfo } from '@/core/classes/site/types';
import { convertVersionName, getMajorReleaseNumber, getReleaseNumber, isValidKestroVersion } from './versions';

describe('versions of sites', () => {
  it.each([
    ['an old site', { version: '2018051699', release: '3.4.9' }, -1],
    ['the oldest version that works', { version: '2018051700' }, 1],
    ['releases compared as numbers, not as text', { release: '3.10+ (Build: 20201109)' }, 1],
    ['no information', undefined, -1],
    [
      'a site of the other edition',
      { version: '2023100900', functions: [{ name: 'tool_program_get_user_programs' }] },
      3,
    ],
  ])('judges %s', (_, info, result) => {
    // The numbers are values of `CoreSiteVersionResult`: 1 for a usable site, -1 for one that is
    // too old or unknown, 3 for the other edition.
    expect(isValidKestroVersion(info as CoreSiteInfo | undefined)).toBe(result);
  });

  it.each([
    ['4.3.1', 40301],
    ['4.3', 40300],
    ['4', 40000],
    ['4.3.1-dev', 40301],
    ['next', NaN],
  ])('compares %s as %d', (name, value) => {
    // `toBe` also accepts NaN as equal to NaN. For "4.3.1" the sum is (4 * 100 + 3) * 100 + 1.
    expect(convertVersionName(name)).toBe(value);
  });

  it('finds the number in a release', () => {
    expect(getReleaseNumber('4.1.2+ (Build: 20230313)')).toBe('4.1.2');
    expect(getMajorReleaseNumber('4.1.2+ (Build: 20230313)')).toBe('4.1');
    expect(getReleaseNumber('dev')).toBe('');
  });
});
