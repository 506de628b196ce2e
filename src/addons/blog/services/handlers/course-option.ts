/*
 * Offers the blog as a tab of a course and fetches its entries for use without the site. The tab
 * depends on two questions: isEnabled asks whether the site has blogs at all, and
 * isEnabledForCourse looks at the blocks and options of the one course. Prefetching reads the
 * entries through the blog service and then hands their files to the file pool.
 */
import { Injectable } from '@angular/core';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type {
  CoreCourseAccessData,
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse, CoreCourseOptions } from '@/core/features/course/types';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BLOG_PAGE_NAME } from '../../constants';
import { areBlogsEnabled } from '../is-enabled';

/** The blog of a course as one of its tabs, where teachers have put it there. */
@Injectable({ providedIn: 'root' })
export class AddonBlogCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'AddonBlog';
  readonly priority = 100;

  async isEnabled(): Promise<boolean> {
    return areBlogsEnabled();
  }

  async isEnabledForCourse(
    courseId: number,
    _accessData?: CoreCourseAccessData,
    navOptions?: Partial<CoreCourseOptions>,
  ): Promise<boolean> {
    // Both conditions must hold. Options that are missing or don't mention blogs count as consent,
    // so only a course with the block and no explicit false shows the tab.
    return (await CoreCourseHelper.hasABlockNamed(courseId, 'blog_menu')) && (navOptions?.['blogs'] ?? true);
  }

  async invalidateEnabledForCourse(courseId: number): Promise<void> {
    await CoreCourse.invalidateCourseBlocks(courseId);
  }

  getDisplayData(): CoreCourseOptionsHandlerData {
    return { title: 'addon.blog.blog', class: 'addon-blog-handler', page: ADDON_BLOG_PAGE_NAME };
  }

  /** Makes the latest entries available offline. */
  async prefetch({ id }: CoreCourseAnyCourse): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    // Imported when it is needed, because the checks above get by with the small is-enabled
    // module.
    const { AddonBlog } = await import('../blog');
    // Without a page number this reads page 0 alone, so older entries beyond it are not fetched.
    const { entries } = await AddonBlog.getEntries({ courseid: id });
    await Promise.all(
      entries.map(async ({ id: entryId, module, attachmentfiles = [], summaryfiles = [] }) => {
        const files = [...attachmentfiles, ...summaryfiles];
        if (files.length) await CoreFilepool.addFilesToQueue(siteId, files, module, entryId);
      }),
    );
  }
}

export const AddonBlogCourseOptionHandler = makeSingletonProxy(AddonBlogCourseOptionHandlerService);
