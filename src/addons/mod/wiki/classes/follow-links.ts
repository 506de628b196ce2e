import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleBasicInfo } from '@/core/features/course/types';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { ADDON_MOD_WIKI_PAGE_NAME } from '../constants';
import { AddonModWiki } from '../services/wiki';
import type { AddonModWikiPageContents } from '../types';
import { openWikiPage } from './open-page';

const preferCache = (siteId: string) => ({ siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE });

type Module = Pick<CoreCourseModuleBasicInfo, 'id' | 'course'> & Partial<CoreCourseModuleBasicInfo>;

/**
 * Finds the module of a wiki. Most links lead to another page of the wiki on the screen, whose module is known without
 * asking the site.
 */
async function findModule(wikiId: number, siteId: string): Promise<Module> {
  const shown =
    siteId === CoreSites.getCurrentSiteId() ? AddonModWiki.getWikiAt(CoreNavigator.getCurrentPath()) : undefined;
  if (shown?.id === wikiId) return { id: shown.coursemodule, course: shown.course };
  return CoreCourse.getModuleBasicInfoByInstance(wikiId, 'wiki', preferCache(siteId));
}

/** Opens the form of a page that a link gives a title. Does nothing outside of wikis. */
export async function openCreatePage(
  siteId: string,
  { swid, wid, title }: Partial<CoreContentLinksParams>,
  courseId = 0,
): Promise<void> {
  const shown = AddonModWiki.getWikiAt(CoreNavigator.getCurrentPath());
  const subwikiId = Number(swid);
  if (!shown) return;

  const isShown = await AddonModWiki.wikiHasSubwiki(shown.id, subwikiId, preferCache(siteId));
  const wikiId = isShown ? shown.id : Number(wid) || undefined;
  const module = wikiId ? await findModule(wikiId, siteId) : undefined;
  await CoreNavigator.navigateToSitePath(
    `${ADDON_MOD_WIKI_PAGE_NAME}/${module?.course ?? courseId}/${module?.id ?? 0}/edit`,
    {
      siteId,
      params: { pageTitle: title, subwikiId, wikiId },
    },
  );
}

/** Opens a page, or the section that a link names, to edit it. */
export async function openEditPage(
  siteId: string,
  { pageid, section = '' }: Partial<CoreContentLinksParams>,
): Promise<void> {
  const {
    module: { course, id },
  } = await findPage(Number(pageid), siteId);
  await CoreNavigator.navigateToSitePath(`${ADDON_MOD_WIKI_PAGE_NAME}/${course}/${id}/edit`, {
    siteId,
    params: { section, pageId: Number(pageid) },
  });
}

/** @param action "map" to show the list of pages at once. */
export async function openLinkedPage(siteId: string, pageId: number, action: string): Promise<void> {
  const {
    page: { title, subwikiid },
    module: { course, id, section },
  } = await findPage(pageId, siteId);
  const module = await CoreCourse.getModule(id, course, section, true, false, siteId);
  await openWikiPage(module, course, { pageId, pageTitle: title, subwikiId: subwikiid, action }, { siteId });
}

async function findPage(pageId: number, siteId: string): Promise<{ page: AddonModWikiPageContents; module: Module }> {
  const page = await AddonModWiki.getPageContents(pageId, { siteId });
  return { page, module: await findModule(page.wikiid, siteId) };
}
