import { inject, Injectable } from '@angular/core';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import type { CoreCourseAnyCourse } from '../../types';
import { CoreCourseFormatDelegate } from '../course-format-delegate';
import { CoreCourseHelper } from '../course-helper';
import { CoreCourseContents } from './contents';

/** Opens the pages of courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOpening {
  private readonly contents = inject(CoreCourseContents);

  async openCourse(course: CoreCourseAnyCourse, navOptions?: CoreNavigationOptions): Promise<void> {
    if (course.id === CoreSites.getCurrentSiteHomeId()) {
      await CoreNavigator.navigate('/main/home/site', navOptions);
      return;
    }

    void CoreUtils.ignoreErrors(this.contents.readAhead(course.id)); // errors are shown by the page of the course
    const loading = CoreDomUtils.startModalLoading();
    try {
      await CoreSitePlugins.giveTimeToFetchPlugins();
      // If the course can't be read, its page opens all the same. It shows the error, and lets the user try again.
      const found =
        course.format === undefined
          ? await CoreUtils.ignoreErrors(CoreCourseHelper.getCourse(course.id, undefined, true))
          : undefined;
      const known = found?.course ?? course;
      const plugin = `format_${known.format}`;
      if (!known.format || !CoreSitePlugins.sitePluginPromiseExists(plugin)) {
        // the loading dialog fades out while the page opens
        await Promise.all([loading.dismiss(), CoreCourseFormatDelegate.openCourse(known, navOptions)]);
        return;
      }

      // The format of the course belongs to a site plugin. Before that has loaded, the course can't be shown.
      try {
        await CoreSitePlugins.sitePluginLoaded(plugin);
        if (!CoreSitePlugins.sitePluginsFinishedLoading) await CoreEvents.waitUntil(CoreEvents.SITE_PLUGINS_LOADED);
      } catch {
        await this.offerReload();
        return;
      }
      await CoreCourseFormatDelegate.openCourse(known, navOptions);
    } finally {
      await loading.dismiss();
    }
  }

  /** Whether the current page is that of this course. */
  currentViewIsCourse(courseId: number): boolean {
    return this.getCurrentCourseId() === courseId;
  }

  /** Selects a tab in the course that is open; the contents by default. */
  selectCourseTab(name = '', params: Record<string, unknown> = {}): void {
    // Other courses may be open in other tabs of the main menu, and must not change.
    CoreEvents.trigger(
      CoreEvents.SELECT_COURSE_TAB,
      Object.assign(params, { name, courseId: this.getCurrentCourseId() }),
    );
  }

  private getCurrentCourseId(): number | undefined {
    const route = CoreNavigator.getCurrentRoute({ routeData: { isCourseIndex: true } });
    return route ? CoreNavigator.getRouteNumberParam('courseId', { route }) : undefined;
  }

  private async offerReload(): Promise<void> {
    const text = (key: string): string => Translate.instant(`core.courses.${key}`);
    await CoreDomUtils.showConfirm(text('errorloadplugins'), '', text('reload'), text('ignore'));
    location.reload();
  }
}
