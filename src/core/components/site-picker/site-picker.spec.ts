/*
 * Checks which accounts the picker offers, and which one it reports without a tap. Before each
 * test, the demo site and the databases are prepared; a test then logs in the people it needs.
 * `show` renders the picker and collects the ids that it emits in `chosen`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreSites } from '@/core/services/sites';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useDemoSite();
  await initializeDatabases();
});

const show = () => {
  const template = '<core-site-picker (siteSelected)="chosen.push($event)"></core-site-picker>';
  const fixture = showTemplate(
    template,
    class {
      chosen: string[] = [];
    },
  );
  return { element: fixture.nativeElement as HTMLElement, chosen: fixture.componentInstance.chosen };
};

it('offers the accounts by the names of person and site', async () => {
  // The label has to show this name on one line, as `Demo & Site`.
  demoSite.courses[0].fullname = 'Demo\n& Site';
  for (const name of ['student', 'teacher']) await logIn(demoSite, name);
  await CoreSites.logout();

  const { element, chosen } = show();
  // Sorted, so that the check doesn't depend on the order in which the accounts are listed.
  const options = () =>
    [...element.querySelectorAll('ion-select-option')].map(({ textContent }) => textContent.trim()).sort();
  await vi.waitFor(() => expect(options()).toEqual(['Ada Marsh (Demo & Site)', 'Tomás Ribeiro (Demo & Site)']));
  // there is no current account, so the first one is selected
  expect(chosen).toEqual([(await CoreSites.getSitesIds())[0]]);
});

it('is not there without accounts', async () => {
  const { element, chosen } = show();
  // There is no element to wait for here, so a turn of the timer gives the picker time to look for
  // accounts.
  await new Promise((done) => setTimeout(done));
  expect([element.textContent.trim(), chosen]).toEqual(['', []]);
});
