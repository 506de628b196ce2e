/*
 * Keeps one record per course in a table of each site and announces changes through an event.
 * Reads of single or several courses go through a helper that turns a failed read into an empty
 * list, so a missing record and a failed read both count as not downloaded. Writers first read the
 * stored record, because the old status and download time move into its "previous" fields, from
 * which a failed download is later rolled back. The event follows the write, so listeners that
 * read again find the new status.
 */
import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import { lazyKeyedMap } from '@/core/classes/lazy-map';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { ALL_COURSES_CLEARED } from '../../constants';
import { COURSE_STATUS_TABLE, type CoreCourseStatusRecord } from '../database';

const STATUSES_WITH_DATA = [CoreConstants.DOWNLOADED, CoreConstants.DOWNLOADING, CoreConstants.OUTDATED] as string[];

/** Stores the status of the downloads of whole courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseStatuses {
  /**
   * The table is created on first use of a site id and kept under that id.
   */
  private readonly statuses = lazyKeyedMap((siteId) =>
    asyncInstance(() =>
      CoreSites.getSiteTable<CoreCourseStatusRecord>(COURSE_STATUS_TABLE, {
        siteId,
        config: { cachingStrategy: CoreDatabaseCachingStrategy.Eager },
        // Drops the destroyed table, so that a later access by this site id doesn't get it again.
        onDestroy: () => delete this.statuses[siteId],
      }),
    ),
  );

  /** Rejects when the course was never downloaded. */
  async getCourseStatusData(
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseStatusRecord> {
    const record = await this.find(courseId, siteId);
    if (!record) throw new CoreError('No entry found on course status table');
    return record;
  }

  async getCourseStatus(courseId: number, siteId: string = CoreSites.getCurrentSiteId()): Promise<string> {
    // With "||" an empty status also counts as not downloaded.
    return (await this.find(courseId, siteId))?.status || CoreConstants.NOT_DOWNLOADED;
  }

  /** The status of several courses, in the same order. */
  async getCoursesStatuses(courseIds: number[], siteId: string = CoreSites.getCurrentSiteId()): Promise<string[]> {
    // One read of the table serves all ids. With only course 5 stored, the ids [5, 9, 5] give its
    // status, "not downloaded" and its status again.
    const stored = new Map((await this.read(siteId)).map(({ id, status }) => [id, status]));
    return courseIds.map((id) => stored.get(id) || CoreConstants.NOT_DOWNLOADED);
  }

  /** Ids of the courses that are downloaded completely or in part. */
  async getDownloadedCourseIds(siteId: string = CoreSites.getCurrentSiteId()): Promise<number[]> {
    // The SQL and the function express the same filter and must stay in step. The three
    // placeholders match the three entries of the list, so another status needs another
    // placeholder. Unlike the reads above, a failure here reaches the caller.
    const records = await this.statuses[siteId].getManyWhere({
      sql: 'status IN (?,?,?)',
      sqlParams: STATUSES_WITH_DATA,
      js: ({ status }) => STATUSES_WITH_DATA.includes(status),
    });
    return records.map(({ id }) => id);
  }

  async setCourseStatus(
    courseId: number,
    status: string,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const stored = await this.find(courseId, siteId);
    // Writing an unchanged status would copy it into "previous", and the status to go back to
    // would be lost.
    if (stored?.status !== status) {
      const isStart = status === CoreConstants.DOWNLOADING;
      // A start moves the old time aside: with a stored downloadTime of 100, a start at 200 stores
      // 200 and keeps 100 as previousDownloadTime. Other statuses leave both times as they are,
      // and 0 stands in where no record exists.
      await this.statuses[siteId].insert({
        id: courseId,
        status,
        previous: stored?.status ?? '',
        updated: Date.now(),
        downloadTime: isStart ? CoreTimeUtils.timestamp() : (stored?.downloadTime ?? 0),
        previousDownloadTime: (isStart ? stored?.downloadTime : stored?.previousDownloadTime) ?? 0,
      });
    }
    // Runs even if nothing was written, so listeners also hear of a repeated status.
    this.triggerCourseStatusChanged(courseId, status, siteId);
  }

  /** Restores the previous status, after a download that has failed. Answers that status. */
  async setCoursePreviousStatus(courseId: number, siteId: string = CoreSites.getCurrentSiteId()): Promise<string> {
    // Throws without a record, before anything is written or announced.
    const stored = await this.getCourseStatusData(courseId, siteId);
    const status = stored.previous || CoreConstants.NOT_DOWNLOADED;
    // A start has replaced downloadTime, so it is undone from previousDownloadTime: 200 goes back
    // to 100 in the example of a start at 200. In other statuses downloadTime is still right.
    const downloadTime =
      stored.status === CoreConstants.DOWNLOADING ? stored.previousDownloadTime : stored.downloadTime;
    await this.statuses[siteId].update({ status, updated: Date.now(), downloadTime }, { id: courseId });
    this.triggerCourseStatusChanged(courseId, status, siteId);
    return status;
  }

  async clearAllCoursesStatus(siteId: string = CoreSites.getCurrentSiteId()): Promise<void> {
    await this.statuses[siteId].delete();
    // One event with a special id stands for all courses, so listeners must check for it besides
    // their own course id.
    this.triggerCourseStatusChanged(ALL_COURSES_CLEARED, CoreConstants.NOT_DOWNLOADED, siteId);
  }

  triggerCourseStatusChanged(courseId: number, status: string, siteId: string): void {
    CoreEvents.trigger(CoreEvents.COURSE_STATUS_CHANGED, { courseId, status }, siteId);
  }

  private async find(courseId: number, siteId: string): Promise<CoreCourseStatusRecord | undefined> {
    return (await this.read(siteId, { id: courseId }))[0];
  }

  /** Reads the records. Answers an empty list if there are none, or if the user has logged out. */
  private read(siteId: string, conditions?: Partial<CoreCourseStatusRecord>): Promise<CoreCourseStatusRecord[]> {
    return CoreUtils.ignoreErrors(this.statuses[siteId].getMany(conditions), []);
  }
}
