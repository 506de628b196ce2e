import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreCourse } from '../course';

/** The texts and the icon of a button that downloads one or several courses. */
export interface CoreCourseDownloadStatusInfo {
  status?: string;
  /** Name of the icon; empty for none. */
  icon: string;
  /** Key of its label. */
  statusTranslatable: string;
  loading: boolean;
  /** The progress, such as "3 / 5". */
  badge?: string;
  /** The progress as a text for screen readers. */
  badgeA11yText?: string;
  count?: number;
  total?: number;
  downloadSucceeded?: boolean;
}

/** Finds the icons and texts for the status of downloads. */
@Injectable({ providedIn: 'root' })
export class CoreCourseStatusInfo {
  /** @param trustDownload Whether downloads always count as up to date, so that they can't be refreshed. */
  getPrefetchStatusIcon(status: string, trustDownload = false): string {
    const { DOWNLOADED, NOT_DOWNLOADED, OUTDATED } = CoreConstants;
    if (status === NOT_DOWNLOADED) return CoreConstants.ICON_NOT_DOWNLOADED;
    if (status === DOWNLOADED && trustDownload) return CoreConstants.ICON_DOWNLOADED;
    return status === DOWNLOADED || status === OUTDATED ? CoreConstants.ICON_OUTDATED : CoreConstants.ICON_DOWNLOADING;
  }

  getCoursePrefetchStatusInfo(status: string): CoreCourseDownloadStatusInfo {
    return this.describe(status, 'core.course.refreshcourse', 'core.course.downloadcourse');
  }

  getCoursesPrefetchStatusInfo(status: string): CoreCourseDownloadStatusInfo {
    return this.describe(status, 'core.courses.refreshcourses', 'core.courses.downloadcourses');
  }

  async getCourseStatusIconAndTitle(courseId: number, siteId?: string): Promise<CoreCourseDownloadStatusInfo> {
    return this.getCoursePrefetchStatusInfo(await CoreCourse.getCourseStatus(courseId, siteId));
  }

  /** The common status of several courses. */
  async determineCoursesStatus(courses: { id: number }[]): Promise<string> {
    const statuses = await CoreCourse.getCoursesStatuses(courses.map(({ id }) => id));
    return statuses.reduce((all, status) => CoreFilepool.determinePackagesStatus(all, status));
  }

  /** The first state of a button that downloads several courses. */
  async initPrefetchCoursesIcons(
    courses: { id: number }[],
    prefetch: CoreCourseDownloadStatusInfo,
  ): Promise<CoreCourseDownloadStatusInfo> {
    if (!courses.length) {
      prefetch.icon = '';
      return prefetch;
    }
    const info = this.getCoursesPrefetchStatusInfo(await this.determineCoursesStatus(courses));
    // Each course shows its own download. The button can still be used to download the others.
    return info.loading ? { ...info, icon: CoreConstants.ICON_NOT_DOWNLOADED } : info;
  }

  private describe(status: string, refresh: string, download: string): CoreCourseDownloadStatusInfo {
    const loading = status === CoreConstants.DOWNLOADING;
    const isDownloaded = status === CoreConstants.DOWNLOADED;
    const statusTranslatable = loading ? 'core.downloading' : isDownloaded ? refresh : download;
    return { status, icon: this.getPrefetchStatusIcon(status), statusTranslatable, loading };
  }
}
