/*
 * Tests of what an account can answer from its stored info and configuration, without a request.
 * The sites are built directly with an address, and with a version where one is needed. Most cases
 * are tables of input and expected answer, and the rest compare a site before and after setConfig
 * or setInfo.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { CoreSite } from './site';
import type { CoreSiteInfo } from './types';

/**
 * The version is passed as text and turned into a number only when it is compared.
 */
const siteOfVersion = (version: number): CoreSite =>
  new CoreSite(undefined, 'https://demo.example', 't', { version: String(version) } as CoreSiteInfo);

describe('a release', () => {
  // With a list, a later version can fail where an earlier one passes: 2018120300 has what came
  // with 3.6.5 and 3.8, but 2019052000 doesn't, since it has left the 3.6 line and not reached
  // 3.8. An empty list is never fulfilled.
  it.each<[version: number, releases: string | string[], expected: boolean]>([
    [2020110900, '3.10', true],
    [2020061500, '3.10', false],
    [2020061500, '3.9.2', true],
    [2022041900, '4', true],
    // the app doesn't know this release, so it counts as the newest one
    [2023100900, '5.0', true],
    [2022112800, '5.0', false],
    [2021051700, ['3.6.5', '3.7.1', '3.8'], true],
    [2018051800, ['3.6.5', '3.7.1', '3.8'], false],
    [2018120300, ['3.6.5', '3.8'], true],
    [2019052000, ['3.6.5', '3.8'], false],
    [2023100900, ['4.3', '3.8'], true],
    [2019052000, ['5.0', '3.8'], false],
    [2023100900, [], false],
  ])('%i has what came with %j: %s', (version, releases, expected) => {
    expect(siteOfVersion(version).isVersionGreaterEqualThan(releases)).toBe(expected);
  });

  it('is unknown before the site has told', () => {
    expect(new CoreSite(undefined, 'https://demo.example').isVersionGreaterEqualThan('3.5')).toBe(false);
  });
});

describe('an account', () => {
  let site: CoreSite;
  beforeEach(() => {
    site = new CoreSite(undefined, 'https://www.demo.example/school?lang=en');
  });

  // Names match whole entries of the list, so 'A' isn't found in 'AB,CA'. They are escaped for the
  // regular expression, or the dot in 'a.b' would match 'aXb'.
  it.each<[disabled: string, name: string, expected: boolean]>([
    ['AB,CA', 'A', false],
    ['B,A', 'A', true],
    ['CoreMainMenuDelegate_AddonMessagesOther', 'CoreMainMenuDelegate_AddonMessages', false],
    ['aXb', 'a.b', false],
    ['', 'A', false],
  ])('with "%s" switched off lacks %s: %s', (disabled, name, expected) => {
    site.setConfig({ tool_mobile_disabledfeatures: disabled });
    expect(site.isFeatureDisabled(name)).toBe(expected);
  });

  it('forbids working offline as soon as its site does', () => {
    expect(site.isOfflineDisabled()).toBe(false);
    // The answer is kept in a field, which setConfig has to work out again.
    site.setConfig({ tool_mobile_disabledfeatures: 'NoDelegate_CoreOffline' });
    expect(site.isOfflineDisabled()).toBe(true);
  });

  it.each<[url: string, expected: boolean]>([
    ['http://demo.example/school/course/view.php?id=2', true],
    ['https://www.demo.example/school', true],
    ['https://demo.example/schools', false],
    ['https://demo.example/school/mod/../course/view.php', true],
    ['https://demo.example/school/../~mallory/', false],
    ['https://demo.example/school/..%2F~mallory/', false],
    ['https://demo.example/school/..%3B/~mallory/', false],
    ['', false],
  ])('holds "%s": %s', (url, expected) => expect(site.containsUrl(url)).toBe(expected));

  it('knows nothing before its site has told', () => {
    expect(site.getURL()).toBe('https://www.demo.example/school');
    expect(site.getSiteHomeId()).toBe(1);
    expect(site.wsAvailable('toString')).toBe(false);
    // A feature the site says nothing about counts as available unless the caller passes another
    // default.
    expect(site.canUseAdvancedFeature('enablebadges')).toBe(true);
    for (const read of [() => site.getId(), () => site.getToken(), () => site.getDb(), () => site.getUserId()])
      expect(read).toThrow();
  });

  it('uses what its site offers', () => {
    site.setInfo({
      advancedfeatures: [
        { name: 'enablebadges', value: 0 },
        { name: 'enableblogs', value: 1 },
      ],
      siteid: 0,
    } as CoreSiteInfo);
    // The last name isn't in the list, so it gets the default, true.
    expect(['enablebadges', 'enableblogs', 'usetags'].map((name) => site.canUseAdvancedFeature(name))).toEqual([
      false,
      true,
      true,
    ]);
  });
});
