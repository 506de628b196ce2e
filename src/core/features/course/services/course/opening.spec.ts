/*
 * Runs `openCourse` against test courses, with navigation replaced by spies, and checks which
 * paths it asks for. The setup before each test renews the shared `paths` and `plugins`, so no
 * test sees the paths of another. Plugin states are faked per test, to reach the waiting and
 * failing branches.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreSitePluginsProvider } from '@/core/features/siteplugins/services/siteplugins';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { BRIDGES, useCourses } from '../../testing';
import { CoreCourse } from '../course';

let siteId: string, plugins: CoreSitePluginsProvider, paths: string[];

beforeEach(async () => {
  const { site } = await useCourses();
  const navigator = TestBed.inject(CoreNavigatorService);
  siteId = site.getId();
  plugins = TestBed.inject(CoreSitePluginsProvider);
  paths = [];
  for (const way of ['navigate', 'navigateToSitePath'] as const) {
    // Both ways of navigating write to one list, which keeps their order. `push` returns the new
    // length, so the mock answers true, like a navigation that worked.
    vi.spyOn(navigator, way).mockImplementation(async (path: string) => !!paths.push(path));
  }
});

test('opens a course in the way of its format, once more on top if it is open', async () => {
  await CoreCourse.openCourse({ id: 1 });
  await CoreCourse.openCourse({ id: BRIDGES, format: 'topics' });
  // The depth stays 2 for the next call too, yet with `replace` the path has no `deep/` parts.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'getRouteDepth').mockReturnValue(2);
  await CoreCourse.openCourse({ id: BRIDGES }); // the format of the course has to be read first
  await CoreCourse.openCourse({ id: BRIDGES, format: 'topics' }, { replace: true });
  expect(paths).toEqual(['/main/home/site', 'course/2', 'course/deep/deep/2', 'course/2']);
  expect(TestBed.inject(CoreDomUtilsProvider).activeLoadingModals).toEqual([]);
});

test("a course that can't be read opens all the same, to tell why", async () => {
  // Reading the format fails and the error is ignored, so the course is used as passed: without a
  // format, no plugin is awaited.
  await CoreCourse.openCourse({ id: 999 });
  expect(paths).toEqual(['course/999']);
});

test('waits for the plugin that brings a format', async () => {
  vi.spyOn(plugins, 'sitePluginPromiseExists').mockImplementation((name) => name === 'format_foo');
  const loaded = vi.spyOn(plugins, 'sitePluginLoaded').mockResolvedValue(undefined);
  const opened = CoreCourse.openCourse({ id: BRIDGES, format: 'foo' });
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledWith('format_foo'));
  expect(paths).toEqual([]);
  // Lets `openCourse` get from the loaded plugin to listening for the event, which it could
  // otherwise miss.
  await Promise.resolve();
  CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, siteId);
  await opened;
  expect(paths).toEqual(['course/2']);
});

test("offers to load the app again when the plugin can't be had", async () => {
  const dom = TestBed.inject(CoreDomUtilsProvider);
  // Declining rejects, which leaves `offerReload` before `location.reload()` and still passes the
  // `finally` that dismisses the loading dialog.
  const confirm = vi.spyOn(dom, 'showConfirm').mockRejectedValue(new CoreCanceledError(''));
  vi.spyOn(plugins, 'sitePluginPromiseExists').mockReturnValue(true);
  vi.spyOn(plugins, 'sitePluginLoaded').mockRejectedValue(new Error('No'));
  await expect(CoreCourse.openCourse({ id: BRIDGES, format: 'foo' })).rejects.toBeInstanceOf(CoreCanceledError);
  expect([confirm.mock.lastCall?.slice(2), paths, dom.activeLoadingModals]).toEqual([
    ['Load again', 'Not now'],
    [],
    [],
  ]);
});
