/*
 * Reads the blocks of a dashboard page through a web service and sorts them into a main and a side
 * list. The request is made in getDashboardBlocksFromWSObservable; the other reading methods
 * either map its result or take its first value as a promise. Reading and invalidating meet
 * through the cache key, which is built from page and user, so both must be given the same pair to
 * reach the same entry. The checks for availability and for a disabled feature stand apart: the
 * reading methods don't call them.
 */
import { Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import type { CoreCourseBlock } from '@/core/features/course/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreRxUtils } from '@/core/singletons/streams';

export interface CoreCoursesDashboardOptions extends CoreCourseReadOptions {
  /** The site's name for the page. */
  myPage?: string;
  userId?: number;
}

/** The blocks of a page, in two lists. */
export interface CoreCoursesDashboardBlocks {
  mainBlocks: CoreCourseBlock[];
  sideBlocks: CoreCourseBlock[];
}

const BLOCKS_FUNCTION = 'core_block_get_dashboard_blocks';
const ROOT_CACHE_KEY = 'CoreCoursesDashboard:';
const MY_PAGE_DEFAULT = '__default';
const MY_PAGE_COURSES = '__courses';

/** Reads the pages whose blocks users can arrange themselves. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesDashboardProvider {
  static readonly MY_PAGE_DEFAULT = MY_PAGE_DEFAULT;
  static readonly MY_PAGE_COURSES = MY_PAGE_COURSES;

  getDashboardBlocksFromWSObservable({
    myPage = MY_PAGE_DEFAULT,
    userId,
    siteId,
    readingStrategy,
  }: CoreCoursesDashboardOptions = {}): Observable<CoreCourseBlock[]> {
    // The site is looked up asynchronously, so the observable is built inside an async function,
    // and the error below becomes a rejection there instead of an exception at the call.
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      // Sites before 4.0 are sent no page name, so a page other than the default ends in an error
      // rather than in a request that leaves the name out.
      const hasPages = site.isVersionGreaterEqualThan('4.0');
      if (!hasPages && myPage !== MY_PAGE_DEFAULT)
        throw new CoreError(`mypage param is no accessible on ${BLOCKS_FUNCTION}`);

      // Spreading false, undefined or 0 adds nothing, so userid is left out both for a missing
      // user and for user 0. The cache key treats these two alike as well.
      const params = { returncontents: true, ...(hasPages && { mypage: myPage }), ...(userId && { userid: userId }) };
      // The settings of the reading strategy are spread last, so they win over the values above
      // them. An answer without blocks counts as an empty list.
      return site
        .readObservable<{ blocks?: CoreCourseBlock[] }>(BLOCKS_FUNCTION, params, {
          cacheKey: this.getDashboardBlocksCacheKey(myPage, userId),
          updateFrequency: CoreSiteUpdateFrequency.RARELY,
          ...CoreSites.getReadingStrategyPreSets(readingStrategy),
        })
        .pipe(map(({ blocks = [] }) => (hasPages ? blocks.filter((block) => !isForcedOverview(block)) : blocks)));
    });
  }

  getDashboardBlocksFromWS(myPage?: string, userId?: number, siteId?: string): Promise<CoreCourseBlock[]> {
    return CoreRxUtils.promiseOfFirstValue(this.getDashboardBlocksFromWSObservable({ myPage, userId, siteId }));
  }

  getDashboardBlocksObservable(options?: CoreCoursesDashboardOptions): Observable<CoreCoursesDashboardBlocks> {
    return this.getDashboardBlocksFromWSObservable(options).pipe(map(splitBlocks));
  }

  getDashboardBlocks(userId?: number, siteId?: string, myPage?: string): Promise<CoreCoursesDashboardBlocks> {
    return CoreRxUtils.promiseOfFirstValue(this.getDashboardBlocksObservable({ myPage, userId, siteId }));
  }

  getDashboardBlocksCacheKey(myPage: string = MY_PAGE_DEFAULT, userId = 0): string {
    // Without arguments this gives "CoreCoursesDashboard:blocks:__default:0".
    return `${ROOT_CACHE_KEY}blocks:${myPage}:${userId}`;
  }

  async invalidateDashboardBlocks(myPage?: string, userId?: number, siteId?: string): Promise<void> {
    await invalidate(this.getDashboardBlocksCacheKey(myPage, userId), siteId);
  }

  /** Whether the site can send the blocks of the dashboard. */
  async isAvailable(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable(BLOCKS_FUNCTION);
  }

  isDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    // Without any site the result is false, so the feature then counts as not disabled.
    return !!site?.isFeatureDisabled('CoreMainMenuDelegate_CoreCoursesDashboard');
  }

  async isDisabled(siteId?: string): Promise<boolean> {
    return this.isDisabledInSite(await CoreSites.getSite(siteId));
  }
}

export const CoreCoursesDashboard = makeSingletonProxy(CoreCoursesDashboardProvider);

/** Sites add this block to every dashboard for their own use, so it is left out. */
function isForcedOverview({ instanceid, name, region }: CoreCourseBlock): boolean {
  // All three must match, so a "myoverview" block with another instance id or in another region
  // stays.
  return instanceid === 0 && name === 'myoverview' && region === 'forced';
}

function splitBlocks(blocks: CoreCourseBlock[]): CoreCoursesDashboardBlocks {
  const split = (isMain: (region?: string) => boolean): CoreCoursesDashboardBlocks => ({
    mainBlocks: blocks.filter(({ region }) => isMain(region)),
    sideBlocks: blocks.filter(({ region }) => !isMain(region)),
  });
  // Blocks in "content" or "main" are main blocks, and the rest go to the side. If there are none
  // of these, the second split is used: "top" and "side-post" then give "top" as main and
  // "side-post" as side. A block without a region is a side block in the first split but a main
  // block in the second.
  const byName = split((region) => region === 'content' || region === 'main');
  // themes can have regions with other names, so only those with "side" in the name are taken for side regions
  return byName.mainBlocks.length ? byName : split((region) => !region?.includes('side'));
}
