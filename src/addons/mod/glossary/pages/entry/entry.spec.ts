/*
 * Tests the entry page against a demo site, with one entry that is on the site and two that start
 * on the device. The first two tests navigate to the page and poll until the document, the site or
 * the stored data shows the expected state, as loading and saving go on in the background. The
 * last one builds the page by hand and calls a single method of it, then lets a sync finish the
 * work.
 */
import { Injector, NgZone, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { glossariesOf } from '../../../../../../demo-site/data/glossary-entries';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { AddonModGlossaryLazyModule } from '../../glossary-lazy.module';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, ADDON_MOD_GLOSSARY_SCHEMA } from '../../services/database';
import { AddonModGlossary } from '../../services/glossary';
import { AddonModGlossaryOffline } from '../../services/glossary-offline';
import { AddonModGlossarySync } from '../../services/glossary-sync';
import { AddonModGlossaryEntryPage } from './entry';

test('who has rated an entry finds the rating without a connection, too', async () => {
  const demoSite = await useDemoSite({
    schemas: [ADDON_MOD_GLOSSARY_SCHEMA, ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, CORE_RATING_SCHEMA, USER_SITE_SCHEMA],
  });
  usePages([{ path: 'main/home/mod_glossary', loadChildren: () => AddonModGlossaryLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'teacher');
  const { entries } = await AddonModGlossary.getEntriesByLetter(10_321);
  const { id } = entries.find(({ concept }) => concept === 'Sway')!;
  await CoreNavigator.navigate(`/main/home/mod_glossary/90/9321/entry/${id}`);
  // Waiting for the earlier rating of 8 makes sure that the entry has loaded before the rating is
  // changed.
  const select = await vi.waitFor(() => {
    const found = document.querySelector<HTMLIonSelectElement>('core-rating-rate ion-select');
    expect(found?.value).toBe(8);
    return found!;
  });

  select.dispatchEvent(new CustomEvent('ionChange', { detail: { value: 5 } }));
  // The rating has to reach the site before the connection goes.
  await vi.waitFor(() => expect(demoSite.received.some(({ name }) => name === 'core_rating_add_rating')).toBe(true));
  playConnection('none');
  // Without a connection the 5 can only come from the device. It is read repeatedly, as the stored
  // entry may still be on its way to being renewed.
  await vi.waitFor(async () => expect((await AddonModGlossary.getEntry(id)).ratinginfo?.ratings?.[0].rating).toBe(5));
});

test('an entry that is sent while somebody reads it no longer waits, and can’t be changed here', async () => {
  const demoSite = await useDemoSite({
    schemas: [ADDON_MOD_GLOSSARY_SCHEMA, ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, USER_SITE_SCHEMA],
  });
  usePages([{ path: 'main/home/mod_glossary', loadChildren: () => AddonModGlossaryLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
  // The creation time 5000 comes back in the address below, as new-5000.
  await AddonModGlossaryOffline.addOfflineEntry(10_322, 'Weir', '<p>Water</p>', 90, 5000);

  await CoreNavigator.navigate('/main/home/mod_glossary/90/9322/entry/new-5000');
  const text = () => document.querySelector('page-addon-mod-glossary-entry')?.textContent;
  const buttons = () => document.querySelectorAll('page-addon-mod-glossary-entry .actions ion-button').length;
  // Two buttons, as loading a waiting entry sets both canEdit and canDelete.
  await vi.waitFor(() => expect([text(), buttons()]).toEqual([expect.stringContaining('have not been sent yet'), 2]));
  // as the app's own timers do
  await TestBed.inject(NgZone).run(() => AddonModGlossarySync.syncGlossaryEntries(10_322));
  // Nobody reloads the page here, so it has to notice by itself that the entry has gone to the
  // site.
  await vi.waitFor(() =>
    expect([text(), buttons()]).toEqual([expect.not.stringContaining('have not been sent yet'), 0]),
  );
  // The page keeps its copy of the entry, so the text can still be read.
  expect(text()).toContain('Water');
});

test('who deletes an entry that waits deletes it on the site, too, if it has arrived without an answer', async () => {
  const { demoSite } = await useLoggedInSite('teacher', { schemas: [ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA] });
  // Counts in the data of the demo site itself, not in what the app has stored.
  const count = () => glossariesOf(demoSite).entries.filter(({ concept }) => concept === 'Weir').length;
  // The site takes the entry but the answer is lost, so the device keeps it as one that may have
  // arrived.
  demoSite.breaksAfter = 'mod_glossary_add_entry';
  const options = { allowOffline: true, timeCreated: 5000 };
  await AddonModGlossary.addEntry(10_322, 'Weir', '<p>Water</p>', 90, {}, undefined, options);
  // The page injects the route when it is constructed. An empty one will do, as ngOnInit doesn't
  // run here.
  const providers = [{ provide: ActivatedRoute, useValue: {} }];
  const injector = Injector.create({ parent: TestBed.inject(Injector), providers });
  const page = runInInjectionContext(injector, () => new AddonModGlossaryEntryPage());
  // The brackets get at a private method, which TypeScript refuses with a dot.
  await page['deleteFromDevice'](10_322, 5000);
  // Still there, as the device has only noted the deletion so far.
  expect(count()).toBe(1);
  demoSite.offline = false;
  // it doesn't matter whether anybody could change the entry there
  demoSite.failNext('nope', { functionName: 'mod_glossary_get_entry_by_id' });
  await AddonModGlossarySync.syncGlossaryEntries(10_322);
  // The sync has deleted the entry on the site and then removed the note from the device.
  expect([count(), await AddonModGlossaryOffline.getAllOfflineEntries()]).toEqual([0, []]);
});
