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
  { path: 'main', children: [{ path: '', component: OtherPage }, { path: '**', component: OtherPage }] },
  { path: 'settings', component: OtherPage },
];

/** How long to wait for a page, which may have to be loaded first, while others use the machine. */
export const PATIENCE = { timeout: 5000 };

export const eventually = <T>(check: () => T): Promise<Awaited<T>> => vi.waitFor(check, PATIENCE) as Promise<Awaited<T>>;

/** Gives the test the app as it is while nobody is logged in: with all login pages, and an empty page in place of the main menu. */
export async function useLoginPages(): Promise<DemoSite> {
  TestBed.configureTestingModule({
    imports: [RouterModule, CoreLoginModule],
    providers: [
      { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus }, // start-up steps use singletons
      ROOT_ROUTES.add(OTHER_PAGES),
      buildRoutes(() => ROOT_ROUTES.resolve().children),
    ],
  });
  const demoSite = await useDemoSite();
  usePages([]);
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase(), CoreSites.initializeDatabase()]);
  // as the app itself does it
  CoreEvents.on(CoreEvents.LOGOUT, () => void CoreNavigator.navigate('/login/sites', { reset: true }));
  return demoSite;
}

/** Keeps errors from the screen, for the test to look at. */
export function watchErrors(): MockInstance<CoreDomUtilsProvider['showErrorModal']> {
  return vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
}

/** The page in front; an empty element while there is none yet. */
export function currentPage(): HTMLElement {
  const pages = document.querySelectorAll<HTMLElement>('ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)');
  return pages[pages.length - 1] ?? document.createElement('div');
}

/** Waits for a field of the page in front, and types into it. */
export async function fill(name: string, text: string): Promise<void> {
  const input = await vi.waitUntil(() => currentPage().querySelector<HTMLInputElement>(`input.native-input[name="${name}"]`), PATIENCE);
  input.value = text;
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Presses Enter in a form of the page in front. */
export async function submit(): Promise<void> {
  (await vi.waitUntil(() => currentPage().querySelector('form'), PATIENCE)).requestSubmit();
}

/** Waits for a button of the page in front by its text or label, and presses it. */
export async function press(label: string): Promise<void> {
  const labelOf = (button: HTMLElement): string | null | undefined =>
    button.textContent.trim() || (button.shadowRoot?.querySelector('[aria-label]') ?? button).ariaLabel;
  const find = () => [...currentPage().querySelectorAll<HTMLElement>('ion-button, ion-item[button], ion-fab-button')]
    .find((button) => labelOf(button) === label || button.ariaLabel === label);
  (await vi.waitUntil(find, PATIENCE)).click();
}

export async function expectPath(path: string): Promise<void> {
  await eventually(() => expect(CoreNavigator.getCurrentPath()).toBe(path));
}
