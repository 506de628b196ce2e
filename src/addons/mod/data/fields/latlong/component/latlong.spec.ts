/*
 * Checks the address of the map link on both kinds of platform, with a southern latitude so that
 * the minus sign is covered.
 */
import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CorePlatformService } from '@/core/services/platform';
import { DomSanitizer } from '@/core/singletons';
import { AddonModDataFieldLatlongComponent } from './latlong';

test.each([
  [true, 'geo:-33.8688,151.2093'],
  [false, 'https://maps.apple.com/?ll=-33.8688,151.2093&near=-33.8688,151.2093'],
])('a place opens in maps (on Android: %s)', (isAndroid, address) => {
  vi.spyOn(TestBed.inject(CorePlatformService), 'isAndroid').mockReturnValue(isAndroid);
  // The component is created without a template, but within an injection context, as its base
  // class may inject services.
  const component = TestBed.runInInjectionContext(() => new AddonModDataFieldLatlongComponent());
  // Sanitizing unwraps the link object to its plain address, which can then be compared.
  expect(DomSanitizer.sanitize(SecurityContext.URL, component.getLatLongLink(-33.8688, 151.2093))).toBe(address);
});
