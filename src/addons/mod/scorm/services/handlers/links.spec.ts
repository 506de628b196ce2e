/*
 * Checks the small handlers around packages: how a link to the player becomes a navigation, which
 * file areas have a revision, and how the progress of a download becomes a percentage. Navigation
 * is mocked, so the tests look at the arguments and open no page.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { describeProgress } from '../../components/index/progress';
import { usePackages } from '../../testing';
import { AddonModScormPlayerLinkHandler } from './player-link';
import { AddonModScormPluginFileHandler } from './plugin-file';

// `void` makes the hook return nothing: Vitest would take a returned function for a cleanup and
// call it after the test.
beforeEach(async () => void (await usePackages()));

// The rows hold the limits of the parsing: "newattempt=1" isn't "on" and a `scoid` of 0 means
// none; with both `id` and `a`, `id` wins; an `id` of 0 is matched by the pattern but opens
// nothing.
it.each([
  [
    'a=3&newattempt=1&scoid=0',
    'navigateToModuleByInstance',
    [3, 'scorm'],
    { newAttempt: false, scoId: undefined, mode: undefined },
  ],
  [
    'id=7&a=3&newattempt=on&scoid=5&mode=browse&currentorg=x&cid=90',
    'navigateToModule',
    [7],
    { newAttempt: true, scoId: 5, mode: 'browse', organizationId: 'x' },
  ],
  ['id=0', undefined, [], {}],
] as const)('a link to the player with "%s" opens with %s', async (query, method, ids, params) => {
  const helper = TestBed.inject(CoreCourseHelperProvider);
  // Both methods are mocked, so that a call of the wrong one is counted below, too.
  const opened = (['navigateToModule', 'navigateToModuleByInstance'] as const).map((name) =>
    vi.spyOn(helper, name).mockResolvedValue(undefined),
  );
  const url = `https://demo.example/mod/scorm/player.php?${query}`;
  expect(AddonModScormPlayerLinkHandler.handles(url)).toBe(true);
  const [{ action }] = await AddonModScormPlayerLinkHandler.getActions(['s'], url, CoreUrlUtils.extractUrlParams(url));
  await action('s');

  expect(opened.flatMap(({ mock }) => mock.calls)).toHaveLength(method ? 1 : 0);
  if (!method) return;
  const options: unknown = expect.objectContaining({
    siteId: 's',
    modNavOptions: { params: expect.objectContaining({ autoPlay: true, ...params }) as unknown },
  });
  expect(vi.mocked(helper[method])).toHaveBeenCalledWith(...ids, options);
});

// The first group of the expression is the revision, "7" in this path; another area gets no
// expression.
it('knows revisions of contents only', () => {
  const find = (area: string) => AddonModScormPluginFileHandler.getComponentRevisionRegExp(['1', 'mod_scorm', area]);
  expect([find('content')?.exec('/mod_scorm/content/7/a.html')?.[1], find('package')]).toEqual(['7', undefined]);
});

// 512 of 1024 bytes are 50.0 percent. 2048 of 1024 would be 200, so no percentage is given. A
// total in the progress itself goes before the size passed in: 1 of 4 is 25.0. With no numbers,
// the message is taken over and the percentage is cleared.
it('a download tells how far it is', () => {
  const before = { message: 'core.downloading' };
  expect(describeProgress({ downloading: true, progress: { loaded: 512 } }, before, 1024)).toEqual({
    ...before,
    percentage: '50.0',
  });
  expect(describeProgress({ downloading: true, progress: { loaded: 2048 } }, before, 1024)).toEqual({
    ...before,
    percentage: undefined,
  });
  expect(describeProgress({ downloading: false, progress: { loaded: 1, total: 4 } }, before, 1024).percentage).toBe(
    '25.0',
  );
  expect(describeProgress({ message: 'core.unzipping' }, before)).toEqual({
    message: 'core.unzipping',
    percentage: undefined,
  });
});
