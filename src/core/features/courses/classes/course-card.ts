import { Directive, Input, type OnDestroy } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper, type CoreCourseDownloadStatusInfo } from '@/core/features/course/services/course-helper';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreCoursesCourseOptionsMenuComponent } from '../components/course-options-menu/course-options-menu';
import {
  ACTION_PROGRESS_CHANGED,
  ACTION_STATE_CHANGED,
  EVENT_MY_COURSES_UPDATED,
  STATE_FAVOURITE,
  STATE_HIDDEN,
} from '../constants';
import { CoreCourses } from '../services/courses';
import type { CoreCoursesCardCourse } from '../types';

const HIDDEN_PREFERENCE = 'block_myoverview_hidden_course_';
/** Takes the place of a course id when the downloads of all courses were deleted. */
const ALL_COURSES_CLEARED = -1;

/** The entries of a course's menu. */
export type CoreCoursesCourseOption = 'delete' | 'download' | 'favourite' | 'hide' | 'show' | 'unfavourite';

/** Base of the cards that show a course. It handles the download, and the settings that the user can change. */
@Directive()
export abstract class CoreCoursesCourseCard implements OnDestroy {
  @Input({ required: true }) course!: CoreCoursesCardCourse;

  /**
   * The data of the download button and the menu. The menu uses the same object, so changes are shown there at once.
   */
  readonly prefetchCourseData: CoreCourseDownloadStatusInfo = {
    icon: '',
    statusTranslatable: 'core.loading',
    status: '',
    loading: true,
  };
  courseStatus: string = CoreConstants.NOT_DOWNLOADED;
  courseOptionMenuEnabled = false;
  /** In per cent; -1 when no progress is shown. */
  progress = -1;
  completionUserTracked = false;
  /** Whether a setting of the user is being saved. */
  showSpinner = false;

  protected isDestroyed = false;
  private courseStatusObserver?: CoreEventObserver;
  private readonly progressObserver = CoreEvents.on(
    EVENT_MY_COURSES_UPDATED,
    ({ action, courseId, progress }) => {
      if (action !== ACTION_PROGRESS_CHANGED || courseId !== this.course.id) return;
      this.course.progress = progress;
      this.updateCourseFields();
    },
    CoreSites.getCurrentSiteId(),
  );

  /** The name for lists, which some sites set. Without it, the full name. */
  get displayName(): string {
    return this.course.displayname || this.course.fullname;
  }

  get hasShortName(): boolean {
    const { displayname, fullname, shortname } = this.course;
    return !!displayname && !!shortname && fullname !== displayname;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.courseStatusObserver?.off();
    this.progressObserver.off();
  }

  /** Reads the properties of the course again that may change while it is shown. */
  protected abstract updateCourseFields(): void;

  async prefetchCourse(event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    try {
      await CoreCourseHelper.confirmAndPrefetchCourse(this.prefetchCourseData, this.course);
    } catch (error) {
      this.showError(error, 'core.course.errordownloadingcourse', true);
    }
  }

  async showCourseOptionsMenu(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const option = await CoreDomUtils.openPopover<CoreCoursesCourseOption>({
      component: CoreCoursesCourseOptionsMenuComponent,
      componentProps: { course: this.course, prefetch: this.prefetchCourseData },
      event,
    });
    if (option) await this.applyOption(option);
  }

  async setCourseHidden(hide: boolean): Promise<void> {
    await this.changeCourse(STATE_HIDDEN, hide, 'Error changing course visibility.', async () => {
      await CoreUser.updateUserPreference(HIDDEN_PREFERENCE + this.course.id, hide ? '1' : undefined);
      await CoreCourses.rememberCourseState(this.course.id, { hidden: hide });
      this.course.hidden = hide;
    });
  }

  async setCourseFavourite(favourite: boolean): Promise<void> {
    await this.changeCourse(STATE_FAVOURITE, favourite, 'Error changing course favourite attribute.', async () => {
      await CoreCourses.setFavouriteCourse(this.course.id, favourite);
      this.course.isfavourite = favourite;
    });
  }

  /** Asks the user, and deletes the stored data of the course. */
  async deleteCourseStoredData(): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', { name: this.displayName });
    } catch {
      // the user has cancelled
      return;
    }
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      () => CoreCourseHelper.deleteCourseFiles(this.course.id),
      'core.errordeletefile',
    );
  }

  updateCourseStatus(status: string): void {
    this.courseStatus = status;
    const { icon, statusTranslatable, loading } = CoreCourseHelper.getCoursePrefetchStatusInfo(status);
    Object.assign(this.prefetchCourseData, { status, icon, statusTranslatable, loading });
  }

  /** Finds out the status of the course's download, and watches it from then on. */
  protected async followCourseStatus(): Promise<void> {
    if (this.courseStatusObserver || this.isDestroyed) return;
    const { id } = this.course;
    this.courseStatusObserver = CoreEvents.on(
      CoreEvents.COURSE_STATUS_CHANGED,
      ({ courseId, status }) => {
        if (courseId === id || courseId === ALL_COURSES_CLEARED) this.updateCourseStatus(status);
      },
      CoreSites.getCurrentSiteId(),
    );

    this.updateCourseStatus(await CoreCourse.getCourseStatus(id));
    if (!this.prefetchCourseData.loading) return;

    const download = CoreCourseHelper.getCourseDownloadPromise(id);
    if (download) {
      download.catch((error) => this.showError(error, 'core.course.errordownloadingcourse', true));
    } else {
      void CoreCourse.setCoursePreviousStatus(id); // the app was closed during the download
    }
  }

  private async applyOption(option: CoreCoursesCourseOption): Promise<void> {
    const isOnDevice = this.courseStatus === CoreConstants.DOWNLOADED || this.courseStatus === CoreConstants.OUTDATED;
    if (option === 'download') {
      if (!this.prefetchCourseData.loading) await this.prefetchCourse();
    } else if (option === 'delete') {
      if (isOnDevice) await this.deleteCourseStoredData();
    } else if (option === 'hide' || option === 'show') {
      await this.setCourseHidden(option === 'hide');
    } else {
      await this.setCourseFavourite(option === 'favourite');
    }
  }

  private async changeCourse(
    state: typeof STATE_FAVOURITE | typeof STATE_HIDDEN,
    value: boolean,
    errorText: string,
    change: () => Promise<void>,
  ): Promise<void> {
    this.showSpinner = true;
    try {
      await change();
      const { course } = this;
      const update = { courseId: course.id, course, action: ACTION_STATE_CHANGED, state, value } as const;
      CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, update, CoreSites.getCurrentSiteId());
    } catch (error) {
      this.showError(error, errorText);
    } finally {
      this.showSpinner = false;
    }
  }

  /** Shows an error, unless the course isn't shown any more. */
  private showError(error: unknown, defaultText: string, isKey = false): void {
    if (!this.isDestroyed)
      void CoreDomUtils.showErrorModalDefault(error, isKey ? Translate.instant(defaultText) : defaultText);
  }
}
