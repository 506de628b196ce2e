/*
 * Tests URL activities against the demo site: how the display type and icon follow from an
 * address, when a tap opens the address directly, and that a script address is neither framed nor
 * opened. Each test starts with a fresh test bed and courses loaded for the user "aino".
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreConstants } from '@/core/constants';
import { CoreContentLinksHelperProvider } from '@/core/features/contentlinks/services/contentlinks-helper';
import { modulesOf, useCourses } from '@/core/features/course/testing';
import { CoreSitesProvider } from '@/core/services/sites';
import { AddonModUrlComponentsModule, AddonModUrlIndexComponent } from './components/components.module';
import { AddonModUrlModuleHandler } from './services/handlers/module';
import { AddonModUrl } from './services/url';
import { AddonModUrlHelper } from './services/url-helper';

const PRACTICE = 90;
const {
  RESOURCELIB_DISPLAY_AUTO: AUTO,
  RESOURCELIB_DISPLAY_EMBED: EMBED,
  RESOURCELIB_DISPLAY_FRAME: FRAME,
  RESOURCELIB_DISPLAY_OPEN: OPEN,
  RESOURCELIB_DISPLAY_DOWNLOAD: DOWNLOAD,
} = CoreConstants;
let demoSite: DemoSite;
beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [AddonModUrlComponentsModule] });
  ({ demoSite } = await useCourses('aino'));
});

// Each row has the stored display, the address and the expected result. An explicit choice can
// still change: EMBED of a PDF becomes DOWNLOAD, while FRAME and the unknown code 99 stay. With
// AUTO the host matters: the same forum path gives OPEN on demo.example and DOWNLOAD on o.example.
it.each([
  [EMBED, 'https://o.example/a.pdf', DOWNLOAD],
  [FRAME, 'https://o.example/a.pdf', FRAME],
  [99, 'https://o.example/', 99],
  [AUTO, 'https://demo.example/mod/forum/view.php?id=1', OPEN],
  [AUTO, 'https://o.example/mod/forum/view.php?id=1', DOWNLOAD],
  [AUTO, 'https://demo.example/file.php/1/a', DOWNLOAD],
  [AUTO, 'https://o.example', DOWNLOAD],
  [AUTO, 'https://o.example/', DOWNLOAD],
  [AUTO, 'https://o.example/a.mp4', EMBED],
  [AUTO, 'https://o.example/a.zip', DOWNLOAD],
  [AUTO, 'https://o.example/a.docx', OPEN],
  [AUTO, undefined, OPEN],
])('display %s of %s is %s', (display, externalurl, final) => {
  expect(AddonModUrl.getFinalDisplayType({ display, externalurl })).toBe(final);
});

// The first four rows each leave `guessIcon` at its early return: no address, bare host, trailing
// slash, PHP page.
it.each([
  ['', false],
  ['https://o.example', false],
  ['https://o.example/a/', false],
  ['https://o.example/a.php', false],
  ['https://o.example/a.docx', true],
])('finds an icon for "%s": %s', (url, found) => expect(!!AddonModUrl.guessIcon(url)).toBe(found));

it('opens the address itself where people expect it, and its own page elsewhere', async () => {
  // Decides for this test which links the app knows: just those that lead to a forum.
  vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'canHandleLink').mockImplementation(async (url) =>
    url.includes('/mod/forum/'),
  );
  const modules = await modulesOf(PRACTICE, 'url');
  // `Promise.all` keeps the order of the modules, so the names below are compared in course order.
  const opened = await Promise.all(
    modules.map(async (module) => ((await AddonModUrlModuleHandler.shouldOpenLink(module)) ? module.name : undefined)),
  );
  expect(opened.filter((name) => name)).toEqual([
    'A page elsewhere',
    'The forum of the whole site',
    'Straight to the browser',
  ]);

  // Replaced before the tap, so that nothing is really opened and the arguments can be checked.
  const visit = vi.spyOn(TestBed.inject(CoreSitesProvider), 'visitLink').mockResolvedValue();
  const forum = modules.find(({ name }) => name.includes('forum'))!;
  const { action } = await AddonModUrlModuleHandler.getData(forum);
  await action!(new Event('click'), forum, PRACTICE);
  await vi.waitFor(() =>
    expect(visit).toHaveBeenCalledWith('https://demo.example/mod/forum/view.php?id=101', {
      checkRoot: true,
      openBrowserRoot: true,
    }),
  );
  // Opening the address directly must still report the view to the site.
  await vi.waitFor(() => expect(demoSite.received.map(({ name }) => name)).toContain('mod_url_view_url'));
});

it('never runs an address in a frame', async () => {
  const show = async (id: number) => {
    const fixture = TestBed.createComponent(AddonModUrlIndexComponent);
    const element = fixture.nativeElement as HTMLElement;
    fixture.componentInstance.module = (await modulesOf(PRACTICE, 'url')).find((module) => module.id === id)!;
    fixture.componentInstance.courseId = PRACTICE;
    fixture.autoDetectChanges();
    // The element is read only after loading has ended; before that, a missing frame would prove
    // nothing.
    await vi.waitFor(() => expect(fixture.componentInstance.showLoading).toBe(false));
    await fixture.whenStable();
    return [!!element.querySelector('core-iframe'), element.querySelector('.address p')?.textContent];
  };
  // The address of this module is a script. It may appear as text, but there must be no frame.
  expect(await show(9376)).toEqual([false, 'javascript:alert(document.title)']);
  // The helper must refuse the same address when called directly.
  await expect(AddonModUrlHelper.open('javascript:alert(document.title)')).rejects.toThrow('not valid');
});
