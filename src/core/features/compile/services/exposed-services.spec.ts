/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { useDemoSite } from '@/testing/demo-site';

// Without decorators, as these cost a class its name in tests.
class BrokenProvider {
  constructor() {
    throw new Error('No such device');
  }
}
class AddonExtraDelegateService {}

it('puts the services and classes of the app in reach of scripts, by the names that sites know', async () => {
  TestBed.configureTestingModule({ providers: [BrokenProvider, AddonExtraDelegateService] });
  await useDemoSite();
  const { exposeServices, LAZY_SERVICES } = await import('./exposed-services');
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const scope: Record<string, unknown> = {};
  exposeServices(scope, [BrokenProvider, AddonExtraDelegateService, ...LAZY_SERVICES]);

  const sites = scope[CoreSitesProvider.name] as typeof CoreSites;
  expect(sites).toBeInstanceOf(CoreSitesProvider);
  expect(sites).toBe(TestBed.inject(CoreSitesProvider));
  expect(scope['AddonExtraDelegate']).toBeInstanceOf(AddonExtraDelegateService);
  expect(scope['AddonExtraDelegateService']).toBeUndefined();
  for (const name of [
    'TranslateService',
    'ModalController',
    'CoreCompileProvider',
    'injector',
    'moment',
    'CoreNetwork',
    'CoreDelegate',
    'CoreWSError',
  ]) {
    expect(scope[name], name).toBeDefined();
  }
  expect(log.mock.calls.flat()).toContain('BrokenProvider');

  // every feature has its services in a list, and that list has to be among those that scripts get
  const features = import.meta.glob<Record<string, Type<unknown>[]>>('/src/**/services.ts', { eager: true });
  const missing = Object.values(features)
    .flatMap((exported) => Object.values(exported))
    .flat()
    .filter(
      (service) =>
        typeof service === 'function' &&
        scope[service.name.replace(/DelegateService$/, 'Delegate')] !== TestBed.inject(service),
    );
  expect(missing).toEqual([]);
});
