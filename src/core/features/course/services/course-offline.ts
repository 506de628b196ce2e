import { Injectable } from '@angular/core';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourseCompletionState } from '../constants';
import type { CoreCourseCompletionResult } from '../types';
import { type CoreCourseManualCompletionRecord, MANUAL_COMPLETION_TABLE } from './database';

/** Stores which activities the user has marked as done or not done, until the site knows it. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOfflineProvider {
  async toCompletionRow(cmId: number, completed: boolean, courseId: number, siteId?: string): Promise<CoreWaitingRow> {
    const { COMPLETION_COMPLETE, COMPLETION_INCOMPLETE } = CoreCourseCompletionState;
    const site = await CoreSites.getSite(siteId);
    const record: CoreCourseManualCompletionRecord = {
      cmid: cmId,
      completed: completed ? COMPLETION_COMPLETE : COMPLETION_INCOMPLETE,
      courseid: courseId,
      // the site tells when it got its last change, so that the later one can be kept
      timecompleted: CoreSiteClock.now(site),
    };
    return toWaitingRow(site, MANUAL_COMPLETION_TABLE, record);
  }

  async markCompletedManually(
    cmId: number,
    completed: boolean,
    courseId: number,
    _courseName?: string,
    siteId?: string,
  ): Promise<CoreCourseCompletionResult> {
    await storeRows([await this.toCompletionRow(cmId, completed, courseId, siteId)]);
    return { status: true, offline: true };
  }

  /** Rejects when there is no change for the activity. */
  async getManualCompletion(cmId: number, siteId?: string): Promise<CoreCourseManualCompletionRecord> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(MANUAL_COMPLETION_TABLE, { cmid: cmId });
  }

  async getCourseManualCompletions(courseId: number, siteId?: string): Promise<CoreCourseManualCompletionRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(MANUAL_COMPLETION_TABLE, { courseid: courseId });
  }

  async getAllManualCompletions(siteId?: string): Promise<CoreCourseManualCompletionRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(MANUAL_COMPLETION_TABLE);
  }

  /** @param timecompleted If given, only the change with this time is deleted, and no later one. */
  async deleteManualCompletion(cmId: number, siteId?: string, timecompleted?: number): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(MANUAL_COMPLETION_TABLE, {
      cmid: cmId,
      ...(timecompleted !== undefined && { timecompleted }),
    });
  }
}

export const CoreCourseOffline = makeSingletonProxy(CoreCourseOfflineProvider);
