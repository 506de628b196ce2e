/*
 * Renders the login methods inside a small host component and checks what they show for different
 * site configurations. A row of the table gives a configuration, whether the user reconnects and
 * the text expected. show() turns the first two into a rendered element, and the test compares its
 * trimmed text. The last test clicks a provider and waits for the error.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreUtilsProvider } from '@/core/services/utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { eventually, watchErrors } from '../../testing';
import { CoreLoginComponentsModule } from '../components.module';

const SITE = 'https://s.example';

@Component({
  template:
    '<core-login-methods [siteUrl]="siteUrl" [siteConfig]="siteConfig" [reconnect]="reconnect"></core-login-methods>',
  imports: [CoreLoginComponentsModule],
})
class HostComponent {
  siteUrl = SITE;
  siteConfig?: CoreSitePublicConfig;
  reconnect = false;
}

beforeEach(() => useLoggedInSite());

async function show(config: Partial<CoreSitePublicConfig>, reconnect = false): Promise<HTMLElement> {
  // Set before the component is created, because its ngOnInit decides which methods to show.
  vi.spyOn(TestBed.inject(CoreUtilsProvider), 'canScanQR').mockReturnValue(true);
  const fixture = TestBed.createComponent(HostComponent);
  // The inputs have to be there before the first change detection: ngOnInit runs once and wouldn't
  // notice a configuration that comes later.
  Object.assign(fixture.componentInstance, { siteConfig: { wwwroot: SITE, ...config }, reconnect });
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return (fixture.nativeElement as HTMLElement).firstElementChild as HTMLElement;
}

describe('the other ways to log in', () => {
  // The second address is on another host than SITE, so the expected text names University and
  // leaves out Elsewhere.
  const identityproviders = [
    { name: 'University', url: `${SITE}/auth/oauth2/login.php?id=1` },
    { name: 'Elsewhere', url: 'https://x.example/auth/oauth2/?id=2' },
  ];

  it.each<[string, Partial<CoreSitePublicConfig>, boolean, string]>([
    ['none', { typeoflogin: 1 }, false, ''],
    [
      'its identity providers',
      { typeoflogin: 1, identityproviders },
      false,
      'orLog in with your account on University',
    ],
    ['none while people log in on its own page', { typeoflogin: 3, identityproviders }, false, ''],
    ['a code, to those who were here before', { typeoflogin: 1, tool_mobile_qrcodetype: 1 }, true, 'or Scan QR code'],
  ])('a site offers %s', async (_, config, reconnect, text) => {
    expect((await show(config, reconnect)).textContent.trim()).toBe(text);
  });

  it("refuse a provider that can't be told from the others", async () => {
    const showErrorModal = watchErrors();
    // The address has no id, unlike those above. The provider still gets a button, and the error
    // comes with the click.
    const element = await show({ identityproviders: [{ name: 'Nameless', url: `${SITE}/auth/oauth2/login.php` }] });
    element.querySelector('ion-button')!.click();
    await eventually(() => expect(showErrorModal).toHaveBeenCalledExactlyOnceWith('Invalid data.'));
  });
});
