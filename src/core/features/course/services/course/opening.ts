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

/** The way to the pages of courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOpening {
  private readonly contents = inject(CoreCourseContents);

  async openCourse(course: CoreCourseAnyCourse, navOptions?: CoreNavigationOptions): Promise<void> {
    if (course.id === CoreSites.getCurrentSiteHomeId()) {
      await CoreNavigator.navigate('/main/home/site', navOptions);
      return;
    }

    void CoreUtils.ignoreErrors(this.contents.readAhead(course.id)); // its page tells what is wrong
    const loading = CoreDomUtils.startModalLoading();
    try {
      await CoreSitePlugins.giveTimeToFetchPlugins();
      // a course that can't be read opens all the same: its page tells what is wrong, and tries again
      const found = course.format === undefined ? await CoreUtils.ignoreErrors(CoreCourseHelper.getCourse(course.id, undefined, true)) : undefined;
      const known = found?.course ?? course;
      const plugin = `format_${known.format}`;
      if (!known.format || !CoreSitePlugins.sitePluginPromiseExists(plugin)) {
        await Promise.all([loading.dismiss(), CoreCourseFormatDelegate.openCourse(known, navOptions)]); // the dialog fades meanwhile
        return;
      }

      // the plugin brings the format, so there is no way into the course before it is there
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

  /** Whether the user is looking at this course. */
  currentViewIsCourse(courseId: number): boolean {
    return this.getCurrentCourseId() === courseId;
  }

  /** Has the course on the screen show one of its tabs; without a name, its contents. */
  selectCourseTab(name = '', params: Record<string, unknown> = {}): void {
    // other courses may be open in other tabs of the main menu
    CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, Object.assign(params, { name, courseId: this.getCurrentCourseId() }));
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
