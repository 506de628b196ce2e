import { Md5 } from 'ts-md5';
import type { CoreCourseModuleBasicInfo, CoreCourseModuleData } from '@/core/features/course/types';
import { CoreNavigator } from '@/core/services/navigator';
import { ADDON_MOD_WIKI_PAGE_NAME } from '../constants';

/** What a screen of a wiki shows. Without any of these, it is the first page. */
export interface AddonModWikiOpenOptions {
  pageId?: number;
  pageTitle?: string;
  subwikiId?: number;
  userId?: number;
  groupId?: number;
  /** "map" to show the list of pages at once. */
  action?: string;
}

interface OpenSettings {
  /** Whether it takes the place of the current screen. */
  replace?: boolean;
  siteId?: string;
}

/** Opens a screen of a wiki. Each has a path of its own, so that the way back leads through all that was read. */
export async function openWikiPage(
  module: CoreCourseModuleData | CoreCourseModuleBasicInfo,
  courseId: number,
  options: AddonModWikiOpenOptions,
  { replace, siteId }: OpenSettings = {},
): Promise<void> {
  const hash = Md5.hashStr(JSON.stringify({ ...options, timestamp: Date.now() }));
  await CoreNavigator.navigateToSitePath(`${ADDON_MOD_WIKI_PAGE_NAME}/${courseId}/${module.id}/page/${hash}`, {
    siteId,
    params: { module, ...options },
    animated: !replace,
    replace,
  });
}
