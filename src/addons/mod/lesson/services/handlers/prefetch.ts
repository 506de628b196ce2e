/*
 * Downloads a lesson, works out its size and checks whether it can be downloaded at all. Access
 * comes first: getLessonPassword finds out whether the lesson is open and, if needed, tries the
 * stored password and then one typed by the user. With that, prefetchLesson starts a retake where
 * one is needed and queues files, play data and reports. The index of steps matters, because the
 * play data depends on the number of attempts that the site reports after the retake has begun.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups } from '@/core/services/groups';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LESSON_PREFETCH } from '../../constants';
import type {
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPasswordData,
  AddonModLessonPasswordOptions,
  AddonModLessonReadOptions,
} from '../../types';
import { AddonModLesson } from '../lesson';
import { needsAtMostPassword } from '../lesson/access';
import { AddonModLessonSync } from '../lesson-sync';
import { prefetchGroupReports, prefetchPlayData, prefetchReports } from './prefetch/contents';

interface PasswordOptions extends AddonModLessonReadOptions {
  /** Whether the user can be asked. */
  askPassword?: boolean;
}

/** Downloads what people need to take a lesson without a connection, and what teachers need to read its reports. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Must follow super(), both because "this" doesn't exist before it and so that these values
    // replace any that the base class has set.
    Object.assign(this, ADDON_MOD_LESSON_PREFETCH);
  }

  /** @param single Whether the user has asked for this lesson, and can be asked in turn. */
  override async prefetch(module: CoreCourseModuleData, courseId: number, single = false): Promise<void> {
    // The flag ends up as askPassword: a lesson downloaded as part of a larger batch never
    // interrupts the user with a prompt.
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchLesson(module, courseId, single, siteId));
  }

  async sync(
    { instance = 0 }: CoreCourseModuleData,
    _courseId: number,
    siteId?: string,
  ): Promise<CoreCourseModuleSyncResult> {
    return AddonModLessonSync.syncLesson(instance, false, false, siteId);
  }

  override async isDownloadable({ id: cmId }: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const lesson = await AddonModLesson.getLesson(courseId, cmId);
    const accessInfo = await AddonModLesson.getAccessInformation(lesson.id, { cmId });
    // Somebody who can view reports may download even a lesson that can't be taken offline, since
    // the reports are worth having. In either case a password may be the only thing in the way.
    return (accessInfo.canviewreports || AddonModLesson.isLessonOffline(lesson)) && needsAtMostPassword(accessInfo);
  }

  override async getDownloadSize(
    module: CoreCourseModuleData,
    courseId: number,
    single = false,
  ): Promise<CoreFileSizeSum> {
    const lesson = await AddonModLesson.getLesson(courseId, module.id);
    // The access is read from the network, so that a lesson closed since the last visit isn't
    // measured from old data.
    const access = await this.getLessonPassword(lesson.id, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      askPassword: single,
    }).catch((error: unknown) => {
      // For a single lesson the user learns why it failed. Otherwise the handler yields undefined,
      // which becomes a size of 0 marked as incomplete below.
      if (single) throw error;
    });
    // one closed lesson doesn't keep people from downloading a whole section
    if (!access) return { size: 0, total: false };

    // The lesson comes back with the access only if a password was used; without one, the lesson
    // read above serves.
    const { lesson: opened = lesson, password } = access;
    const [{ size, total }, pages] = await Promise.all([
      CorePluginFileDelegate.getFilesDownloadSize(this.getOwnFiles(module, opened)),
      AddonModLesson.getPages(lesson.id, { cmId: module.id, password }),
    ]);
    // The sum starts from the lesson's own files: with 1000 bytes there and pages of 200 and 300,
    // the size is 1500. Whether the total is complete is judged by the own files alone.
    return { size: pages.reduce((sum, { filessizetotal }) => sum + filessizetotal, size), total };
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await Promise.all([
      AddonModLesson.invalidateLessonData(courseId),
      CoreCourse.invalidateModule(moduleId),
      CoreGroups.invalidateActivityAllowedGroups(moduleId),
    ]);
  }

  override async invalidateModule({ course, instance = 0 }: CoreCourseModuleData): Promise<void> {
    await Promise.all([
      AddonModLesson.invalidateLessonData(course),
      AddonModLesson.invalidateAccessInformation(instance),
    ]);
  }

  /**
   * What opens a lesson: nothing, the password that the device remembers, or one that the user types now. Rejects when
   * it stays closed.
   */
  async getLessonPassword(lessonId: number, options: PasswordOptions = {}): Promise<AddonModLessonPasswordData> {
    const { askPassword, ...readOptions } = options;
    // Fixed once, so that every later step works on the same site even if the user switches while
    // the prompt is open.
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    const accessInfo = await AddonModLesson.getAccessInformation(lessonId, { ...readOptions, siteId });
    const {
      preventaccessreasons: [reason],
    } = accessInfo;
    // An empty list of reasons leaves this undefined, whatever its type says, and means that the
    // lesson is open.
    if (!(reason as unknown)) return { accessInfo };
    // No password can help against other reasons, so none is tried or asked for. Only the first
    // reason is reported.
    if (!needsAtMostPassword(accessInfo)) throw new CoreError(reason.message);

    // A failed read counts as no stored password, and the user can still be asked.
    const stored = await AddonModLesson.getStoredPassword(lessonId, siteId).catch(() => undefined);
    if (stored !== undefined) {
      // A stored password may have been changed on the site since. Any failure here, a lost
      // connection included, leads on to the prompt or to the rejection below.
      const opened = await this.validatePassword(lessonId, accessInfo, stored, { ...readOptions, siteId }).catch(
        () => undefined,
      );
      if (opened) return opened;
    }
    if (!askPassword) throw new CoreError(reason.message);

    const { password } = await CoreDomUtils.promptPassword({
      title: 'addon.mod_lesson.enterpassword',
      placeholder: 'core.login.password',
      submit: 'addon.mod_lesson.continue',
    });
    // No catch here: a wrong password rejects to the caller, and there is no second prompt.
    return this.validatePassword(lessonId, accessInfo, password, { ...readOptions, siteId });
  }

  /** Tries a password on the site, and remembers it. Rejects when it is wrong. */
  async validatePassword(
    lessonId: number,
    accessInfo: AddonModLessonGetAccessInformationWSResponse,
    password: string,
    options: AddonModLessonReadOptions = {},
  ): Promise<AddonModLessonPasswordData> {
    const lesson = await AddonModLesson.getLessonWithPassword(lessonId, { ...options, password });
    // Comes after the request on purpose, since a password that the site refuses rejects above and
    // is never stored.
    await AddonModLesson.storePassword(lessonId, password, options.siteId);
    return { accessInfo, password, lesson };
  }

  private async prefetchLesson(
    module: CoreCourseModuleData,
    courseId: number,
    askPassword: boolean,
    siteId: string,
  ): Promise<void> {
    const common = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId };
    const options = { ...common, cmId: module.id };
    // Needed first, because the access check takes the lesson's instance id and the module's id
    // alone doesn't give it.
    const listed = await AddonModLesson.getLesson(courseId, module.id, common);
    const opened = await this.getLessonPassword(listed.id, { ...options, askPassword });
    const { lesson = listed, password } = opened;
    const isOffline = AddonModLesson.isLessonOffline(lesson);
    // No retake is started for a lesson that can't be taken offline, nor for one that was left
    // during a timed attempt, which would otherwise be replaced by a new one.
    const goesOn = !isOffline || AddonModLesson.leftDuringTimed(opened.accessInfo);
    const accessInfo = goesOn ? opened.accessInfo : await this.launchRetake(lesson, { ...options, password });

    // These don't depend on one another and run together; if one rejects, the whole download does.
    // A lesson that isn't for offline use contributes a plain false here, which Promise.all
    // accepts.
    await Promise.all([
      CoreFilepool.addFilesToQueue(siteId, this.getOwnFiles(module, lesson), this.component, module.id),
      isOffline && prefetchPlayData(lesson, accessInfo.attemptscount, { ...options, password }),
      ...(accessInfo.canviewreports
        ? [prefetchGroupReports(module.id, lesson.id, options), prefetchReports(module.id, lesson.id, options)]
        : []),
    ]);
  }

  /** Begins a retake, so that the site knows of it before the connection is gone. */
  private async launchRetake(
    { id, coursemodule }: AddonModLessonLessonWSData,
    { password, ...options }: AddonModLessonPasswordOptions & { siteId: string },
  ): Promise<AddonModLessonGetAccessInformationWSResponse> {
    // Must be finished before the access information is read again, or attemptscount could still
    // describe the time before this retake.
    await AddonModLesson.launchRetake(id, password, undefined, false, options.siteId);
    const [accessInfo] = await Promise.all([
      AddonModLesson.getAccessInformation(id, options),
      // the new retake is a change on the site, but must not make this download look out of date
      CoreUtils.ignoreErrors(CoreFilepool.updatePackageDownloadTime(options.siteId, this.component, coursemodule)),
    ]);
    return accessInfo;
  }

  /**
   * Shared by the size and the download, so that both count the same files. A lesson without
   * mediafiles still yields those of its introduction.
   */
  private getOwnFiles(module: CoreCourseModuleData, lesson: AddonModLessonLessonWSData) {
    return [...(lesson.mediafiles ?? []), ...this.getIntroFilesFromInstance(module, lesson)];
  }
}

export const AddonModLessonPrefetchHandler = makeSingletonProxy(AddonModLessonPrefetchHandlerService);
