import { ApplicationInitStatus, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouterModule, type Routes } from '@angular/router';
import { expect, type MockInstance, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { buildRoutes, ROOT_ROUTES } from '@/core/classes/routes';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreLoginModule } from './login.module';

@Component({ template: '' })
class OtherPage {}

const OTHER_PAGES: Routes = [
  {
    path: 'main',
    children: [
      { path: '', component: OtherPage },
      { path: '**', component: OtherPage },
    ],
  },
  { path: 'settings', component: OtherPage },
];

/** How long to wait for a page. Its code may have to be loaded first, and other tests may run at the same time. */
export const PATIENCE = { timeout: 30_000 };

export const eventually = <T>(check: () => T): Promise<Awaited<T>> =>
  vi.waitFor(check, PATIENCE) as Promise<Awaited<T>>;

/** Starts the app without an account. It has all login pages, and an empty page in place of the main menu. */
export async function useLoginPages(): Promise<DemoSite> {
  TestBed.configureTestingModule({
    imports: [RouterModule, CoreLoginModule],
    providers: [
      // the steps of the start use singletons, which have to exist first
      { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus },
      ROOT_ROUTES.add(OTHER_PAGES),
      buildRoutes(() => ROOT_ROUTES.resolve().children),
    ],
  });
  const demoSite = await useDemoSite();
  usePages([]);
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase(), CoreSites.initializeDatabase()]);
  // the app itself does the same after a logout
  CoreEvents.on(CoreEvents.LOGOUT, () => void CoreNavigator.navigate('/login/sites', { reset: true }));
  return demoSite;
}

/** Keeps errors from being shown, so that the test can check them. */
export function watchErrors(): MockInstance<CoreDomUtilsProvider['showErrorModal']> {
  return vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
}

/** The visible page. An empty element as long as there is none. */
export function currentPage(): HTMLElement {
  const pages = document.querySelectorAll<HTMLElement>(
    'ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)',
  );
  return pages[pages.length - 1] ?? document.createElement('div');
}

/** Waits for a field of the visible page, and types into it. */
export async function fill(name: string, text: string): Promise<void> {
  const input = await vi.waitUntil(
    () => currentPage().querySelector<HTMLInputElement>(`input.native-input[name="${name}"]`),
    PATIENCE,
  );
  input.value = text;
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Presses Enter in a form of the visible page. */
export async function submit(): Promise<void> {
  (await vi.waitUntil(() => currentPage().querySelector('form'), PATIENCE)).requestSubmit();
}

/** Waits for a button of the visible page with this text or label, and presses it. */
export async function press(label: string): Promise<void> {
  const labelOf = (button: HTMLElement): string | null | undefined =>
    button.textContent.trim() || (button.shadowRoot?.querySelector('[aria-label]') ?? button).ariaLabel;
  const find = () =>
    [...currentPage().querySelectorAll<HTMLElement>('ion-button, ion-item[button], ion-fab-button')].find(
      (button) => labelOf(button) === label || button.ariaLabel === label,
    );
  (await vi.waitUntil(find, PATIENCE)).click();
}

export async function expectPath(path: string): Promise<void> {
  await eventually(() => expect(CoreNavigator.getCurrentPath()).toBe(path));
}
