/*
 * Tests how blocks of the dashboard are split into main and side blocks, what is asked of older
 * and newer sites, and when the home page offers a dashboard. Each test starts with a fresh login
 * to a demo site. The spies then replace single methods of that site or of the dashboard service,
 * while the rest of the code runs for real.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import type { CoreCourseBlock } from '@/core/features/course/types';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreCoursesDashboard, CoreCoursesDashboardProvider } from './dashboard';
import { CoreDashboardHomeHandler } from './handlers/dashboard-home';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

/**
 * The instance id may be left out, and is 5 then.
 */
type BlockStub = [name: string, region: string, instanceid?: number];
/**
 * A block with instance id 0. The table expects it to be dropped on a 4.3 site, and to be a main
 * block on a 3.9 site.
 */
const FORCED: BlockStub = ['myoverview', 'forced', 0];

// Each row has the release, the blocks that the site sends, and the names expected in the main and
// the side list. Blocks in "content" and "middle" are main blocks, and those in "side-pre" and
// "side-post" go to the side, even when no main block is left.
test.each([
  ['4.3', [FORCED, ['timeline', 'content']], ['timeline'], []],
  [
    '4.3',
    [
      ['html', 'side-pre'],
      ['tags', 'side-post'],
    ],
    [],
    ['html', 'tags'],
  ],
  [
    '4.3',
    [
      ['html', 'side-pre'],
      ['timeline', 'content'],
    ],
    ['timeline'],
    ['html'],
  ],
  [
    '4.3',
    [
      ['html', 'side-pre'],
      ['timeline', 'middle'],
    ],
    ['timeline'],
    ['html'],
  ],
  ['3.9', [FORCED], ['myoverview'], []],
] as [string, BlockStub[], string[], string[]][])(
  'on a site %s, %j are %j and at the side %j',
  async (release, stubs, main, side) => {
    // The answer is the same whichever version the code asks about. Releases are compared as
    // strings, which works for the single-digit ones in the table.
    vi.spyOn(site, 'isVersionGreaterEqualThan').mockReturnValue(release >= '4');
    const blocks = stubs.map(([name, region, instanceid = 5]) => ({ name, region, instanceid })) as CoreCourseBlock[];
    const { of } = await import('rxjs');
    const read = vi.spyOn(site, 'readObservable').mockReturnValue(of({ blocks }));
    const { mainBlocks, sideBlocks } = await CoreCoursesDashboard.getDashboardBlocks();
    expect([mainBlocks, sideBlocks].map((list) => list.map(({ name }) => name))).toEqual([main, side]);
    // The page is named only in requests to sites from version 4. For 3.9, the parameter must be
    // absent altogether.
    expect(read.mock.lastCall?.[1]).toEqual({ returncontents: true, ...(release >= '4' && { mypage: '__default' }) });
  },
);

test('asks old sites for no other page than the dashboard', async () => {
  vi.spyOn(site, 'isVersionGreaterEqualThan').mockReturnValue(false);
  await expect(
    CoreCoursesDashboard.getDashboardBlocksFromWS(CoreCoursesDashboardProvider.MY_PAGE_COURSES),
  ).rejects.toThrow('mypage param');
});

test('the home page has a dashboard where there is something to show', async () => {
  const isEnabled = (): Promise<boolean> => CoreDashboardHomeHandler.isEnabledForSite(site.getId());
  expect(await isEnabled()).toBe(false); // the app supports none of the blocks

  // some handlers have to ask the site before they know whether they are enabled
  const searchAreas = new CorePromisedValue<boolean>();
  // Its isEnabled returns a promise that is still open, so the block is neither enabled nor
  // disabled at first.
  const handler = Object.assign(new CoreBlockBaseHandler(), {
    name: 'Timeline',
    blockName: 'timeline',
    isEnabled: () => searchAreas,
  });
  CoreBlockDelegate.registerHandler(handler);
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  // Asked while the handler is still undecided, and answered 50 ms later. A check that didn't wait
  // for handlers would give false here.
  const answer = isEnabled();
  setTimeout(() => searchAreas.resolve(true), 50);
  expect(await answer).toBe(true);

  // Keeps the expected error out of the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  // When the blocks can't be read, the dashboard is still offered.
  vi.spyOn(TestBed.inject(CoreCoursesDashboardProvider), 'getDashboardBlocks').mockRejectedValue(new Error('No'));
  expect(await isEnabled()).toBe(true);
  demoSite.settings = { enabledashboard: '0' };
  // Makes the stored settings old, so that the changed one is read. The blocks still can't be read
  // at this point, so false can only come from the setting.
  await site.invalidateConfig();
  expect(await isEnabled()).toBe(false);
});
