/*
 * Downloads the sections of a course and keeps their status in the section objects, which are
 * changed in place and are the state that the methods share. A download started with
 * `prefetchSection` synchronises the activities, fetches what is missing or outdated, and then
 * calculates the status again. For the entry of all sections this runs for the real sections side
 * by side, and their statuses are merged into one. An id made from the section's id connects a
 * running download with later status checks.
 */
import { Injectable } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ALL_SECTIONS_ID, COURSE_COMPONENT } from '../../constants';
import type { CoreCourseSectionWithStatus } from '../../types';
import {
  type CoreCourseModuleListStatus,
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulesProgress,
} from '../course-module-prefetch-delegate';

/** Downloads sections. The entry for all sections shows their common status. It is not downloaded itself. */
@Injectable({ providedIn: 'root' })
export class CoreCourseSectionDownloads {
  /**
   * The download is started and looked up under this id, so both sides have to build it here.
   * Section 12 gives `Section-12`.
   */
  getSectionDownloadId(section: { id: number }): string {
    return `Section-${section.id}`;
  }

  /** Finds out the status of a section's download, and sets it in the section. */
  async calculateSectionStatus<T extends CoreCourseSectionWithStatus>(
    section: T,
    courseId: number,
    refresh?: boolean,
    checkUpdates = true,
  ): Promise<{ statusData: CoreCourseModuleListStatus; section: T }> {
    // The entry for all sections gets its status from `setStatus` instead, so callers filter it
    // out first.
    if (isAllSections(section)) throw new CoreError('Invalid section');

    const statusData = await CoreCourseModulePrefetchDelegate.getModulesStatus(
      section.modules,
      courseId,
      section.id,
      refresh,
      true,
      checkUpdates,
    );
    const downloadId = this.getSectionDownloadId(section);
    // A running download outweighs what the activities add up to: with some of them still missing,
    // the section shows as downloading and not as not downloaded.
    if (CoreCourseModulePrefetchDelegate.isBeingDownloaded(downloadId)) statusData.status = CoreConstants.DOWNLOADING;

    const isDownloading = statusData.status === CoreConstants.DOWNLOADING;
    Object.assign(section, { downloadStatus: statusData.status, canCheckUpdates: true, isDownloading });
    // This object may be another one than that with which the download began, so the progress is
    // directed to it. Otherwise the total of an earlier download is cleared.
    if (isDownloading) CoreCourseModulePrefetchDelegate.setOnProgress(downloadId, followProgress(section));
    else section.total = 0;
    return { statusData, section };
  }

  /** Sets the status of all sections of a course. */
  async calculateSectionsStatus<T extends CoreCourseSectionWithStatus>(
    sections: T[],
    courseId: number,
    refresh?: boolean,
    checkUpdates = true,
  ): Promise<T[]> {
    const allSections = sections.find(isAllSections);
    // Marks the entry for all sections too. Each real section loses the mark when its own check
    // ends, the entry only when the whole calculation ends.
    sections.forEach((section) => (section.isCalculating = true));
    try {
      // One failed check rejects the whole calculation. The entry for all sections then keeps its
      // former status, but the outer `finally` still takes its mark away.
      const statuses = await Promise.all(
        sections.filter(isReal).map(async (section) => {
          try {
            return (await this.calculateSectionStatus(section, courseId, refresh, checkUpdates)).statusData.status;
          } finally {
            // Done for each section on its own, also after a failure, so that a quick one doesn't
            // look busy until the slowest is ready.
            section.isCalculating = false;
          }
        }),
      );
      if (allSections) {
        setStatus(allSections, statuses);
        allSections.isDownloading = allSections.downloadStatus === CoreConstants.DOWNLOADING;
      }
      return sections;
    } finally {
      if (allSections) allSections.isCalculating = false;
    }
  }

  /** Before one or several sections are downloaded, asks the user if they are large. Rejects when the user cancels. */
  async confirmDownloadSizeSection(
    courseId: number,
    section?: CoreCourseSectionWithStatus,
    sections?: CoreCourseSectionWithStatus[],
    alwaysConfirm?: boolean,
  ): Promise<void> {
    // A real section takes precedence over the list. The list counts when the section is missing
    // or is the entry for all.
    const measured = section && isReal(section) ? [section] : sections?.filter(isReal);
    // Only a missing list is refused. An empty one passes and adds up to a size of 0.
    if (!measured) throw new CoreError('Either section or list of sections needs to be supplied.');

    const sizes = await Promise.all(
      measured.map(({ modules }) => CoreCourseModulePrefetchDelegate.getDownloadSize(modules, courseId)),
    );
    // the size of these files is unknown
    const hasEmbeddedFiles = measured.some(({ summary }) => embeddedFiles(summary).length);
    // `total` says whether the sum is complete. Sizes of 10 and 5, of which the second is partial,
    // give 15 with `total` false, and so does a single summary with embedded files.
    await CoreDomUtils.confirmDownloadSize(
      {
        size: sizes.reduce((sum, { size }) => sum + size, 0),
        total: !hasEmbeddedFiles && sizes.every(({ total }) => total),
      },
      undefined,
      undefined,
      undefined,
      undefined,
      alwaysConfirm,
    );
  }

  /** @param sections All sections of the course. Only needed when `section` is the entry for all of them. */
  async prefetchSection(
    section: CoreCourseSectionWithStatus,
    courseId: number,
    sections?: CoreCourseSectionWithStatus[],
  ): Promise<void> {
    if (isReal(section)) {
      await this.prefetchAndUpdateStatus(section, courseId);
      return;
    }
    if (!sections) throw new CoreError('List of sections is required when downloading all sections.');

    section.isDownloading = true;
    try {
      const statuses: string[] = [];
      // If this rejects, `setStatus` is skipped and the entry keeps its former status, while
      // `isDownloading` is still reset.
      await CoreUtils.allPromises(
        sections.filter(isReal).map(async (real) => {
          statuses.push(await this.prefetchAndUpdateStatus(real, courseId));
        }),
      );
      setStatus(section, statuses);
    } finally {
      section.isDownloading = false;
    }
  }

  /** Downloads the activities of a section that are missing or outdated, and the files in its summary. */
  async prefetchSingleSectionIfNeeded(section: CoreCourseSectionWithStatus, courseId: number): Promise<void> {
    // Returns without an error, so `prefetchAndUpdateStatus` still calculates the status of a
    // hidden section.
    if (isAllSections(section) || section.hiddenbynumsections) return;

    section.isDownloading = true;
    try {
      const siteId = CoreSites.getCurrentSiteId();
      const files = embeddedFiles(section.summary);
      // The activities and the summary's files are fetched side by side. Without files the second
      // item is just the number 0, with nothing to wait for.
      await CoreUtils.allPromises([
        this.syncModulesAndPrefetchSection(section, courseId),
        // if a picture can't be downloaded, the rest is still of use
        files.length && CoreUtils.ignoreErrors(CoreFilepool.addFilesToQueue(siteId, files, COURSE_COMPONENT, courseId)),
      ]);
    } finally {
      section.isDownloading = false;
    }
  }

  async syncModulesAndPrefetchSection(section: CoreCourseSectionWithStatus, courseId: number): Promise<void> {
    // Remembered before the first wait, to be compared once the slow calls are over.
    const siteId = CoreSites.getCurrentSiteId();
    // Comes before the status is read, so that the status takes in what the synchronisation has
    // changed.
    await CoreCourseModulePrefetchDelegate.syncModules(section.modules, courseId);
    const status = await CoreCourseModulePrefetchDelegate.getModulesStatus(section.modules, courseId, section.id);
    // otherwise the activities would be downloaded for another account
    if (siteId !== CoreSites.getCurrentSiteId()) throw new CoreCanceledError();
    if (status.status === CoreConstants.DOWNLOADED || status.status === CoreConstants.NOT_DOWNLOADABLE) return;
    await this.prefetchSingleSection(section, status, courseId);
  }

  async prefetchSingleSection(
    section: CoreCourseSectionWithStatus,
    status: CoreCourseModuleListStatus,
    courseId: number,
  ): Promise<void> {
    if (isAllSections(section)) return;

    // Activities that are already downloading are included: one outdated, two missing and one
    // downloading make a list of four.
    const modules = [...status.outdated, ...status.notdownloaded, ...status.downloading];
    // Not reset in this method. On the way through `prefetchSingleSectionIfNeeded`, the `finally`
    // there does it.
    section.isDownloading = true;
    await CoreCourseModulePrefetchDelegate.prefetchModules(
      this.getSectionDownloadId(section),
      modules,
      courseId,
      followProgress(section),
    );
  }

  private async prefetchAndUpdateStatus(section: CoreCourseSectionWithStatus, courseId: number): Promise<string> {
    // A failure is held back until the status has been calculated, so that the section shows what
    // did arrive, and is thrown after that. If the calculation fails as well, its error is the one
    // the caller gets.
    const [outcome] = await Promise.allSettled([this.prefetchSingleSectionIfNeeded(section, courseId)]);
    const { statusData } = await this.calculateSectionStatus(section, courseId, false, false);
    if (outcome.status === 'rejected') throw outcome.reason;
    return statusData.status;
  }
}

const isAllSections = ({ id }: { id: number }): boolean => id === ALL_SECTIONS_ID;
const isReal = (section: { id: number }): boolean => !isAllSections(section);

/**
 * A missing or empty summary gives an empty list, so callers can read `length` without a check.
 */
const embeddedFiles = (
  html?: string,
): ReturnType<typeof CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects> =>
  html ? CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(html) : [];

/**
 * Binds a section first and returns the listener, which overwrites the section's counts with each
 * report.
 */
const followProgress =
  (section: CoreCourseSectionWithStatus) =>
  ({ count, total }: CoreCourseModulesProgress): void => {
    Object.assign(section, { count, total });
  };

function setStatus(section: CoreCourseSectionWithStatus, statuses: string[]): void {
  const none: string = CoreConstants.NOT_DOWNLOADABLE;
  // Merges the statuses pair by pair, beginning with not downloadable. That is also the result for
  // an empty list, as in a course without real sections.
  section.downloadStatus = statuses.reduce((all, status) => CoreFilepool.determinePackagesStatus(all, status), none);
  section.canCheckUpdates = true;
}
