/*
 * Checks addresses against a demo site whose switches make it closed, outdated, broken or silent.
 * The errors are compared by a few properties, mostly their code and whether they are critical,
 * since that flag decides if further addresses are tried.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSites } from '@/core/services/sites';
import { playConnection, useDemoSite } from '@/testing/demo-site';

let site: DemoSite;
beforeEach(async () => {
  site = await useDemoSite();
});

describe('checking an address', () => {
  it('finds the site, also when its protocol has to be guessed', async () => {
    site.loginType = 2;
    const address = site.url.replace('http://', '');
    expect(await CoreSites.checkSite(` ${address}/ `)).toMatchObject({
      siteUrl: site.url,
      code: 2,
      service: 'kestro_mobile_app',
      config: { wwwroot: site.url },
    });
  });

  it.each<[string, Partial<DemoSite>, object]>([
    ['web services are off', { webServices: false }, { errorcode: 'enablewsdescription' }],
    [
      'it only says that they are off',
      { publicConfig: { enablewebservices: false } },
      { errorcode: 'webservicesnotenabled' },
    ],
    ["it doesn't let the app in", { mobileService: false }, { errorcode: 'mobileservicesnotenabled', critical: true }],
    [
      'it is in maintenance',
      { maintenance: 'Back at noon.' },
      { message: expect.stringMatching(/ Back at noon\.$/), critical: true },
    ],
    [
      'it is too old',
      { missingFunctions: new Set(['tool_mobile_get_public_config']) },
      { errorcode: 'invalidkestroversion' },
    ],
    [
      'something else answers there',
      { rubbish: '<html>' },
      { errorcode: 'publicconfigfailed', critical: false, title: 'Cannot connect' },
    ],
    ['nothing answers there', { offline: true }, { errorcode: 'publicconfigfailed', critical: false }],
  ])('has its own words when %s', async (_, switches, error) => {
    Object.assign(site, switches);
    await expect(CoreSites.checkSite(site.url, 'http://')).rejects.toMatchObject(error);
  });

  it("asks nobody when it can't be an address, or when the device is offline", async () => {
    await expect(CoreSites.checkSite('ftp://school.example')).rejects.toThrow('This isn’t the address of a site');
    playConnection('none');
    await expect(CoreSites.checkSite(site.url)).rejects.toBeInstanceOf(CoreNetworkError);
    // Both refusals come before the first request, so the site has received nothing.
    expect(site.received).toEqual([]);
  });
});

it('recognises a site by its token page', async () => {
  // Resolving is enough here: the site counts as found, and the query in the address doesn't
  // disturb that.
  await CoreSites.siteExists(`${site.url}?lang=en`);
  site.webServices = false;
  await expect(CoreSites.siteExists(site.url)).rejects.toMatchObject({
    errorcode: 'enablewsdescription',
    critical: true,
  });
  // A silent address gets another code than a site that answers with its web services off.
  site.offline = true;
  await expect(CoreSites.siteExists(site.url)).rejects.toMatchObject({ errorcode: 'sitecheckfailed' });
});
