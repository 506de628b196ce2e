import { Injectable } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';
import type {
  CoreCourseCompletionResult,
  CoreCourseModuleCompletionData,
  CoreCourseModuleData,
  CoreCourseSection,
} from '../../types';
import { CoreCourse } from '../course';
import { CoreCourseOffline } from '../course-offline';
import type { CoreCourseManualCompletionRecord } from '../database';

const { COMPLETION_COMPLETE, COMPLETION_INCOMPLETE } = CoreCourseCompletionState;

/** Activities that users mark as done themselves. */
@Injectable({ providedIn: 'root' })
export class CoreCourseManualCompletion {
  /** Adds changes that wait on the device to the completion data of activities. */
  async loadOfflineCompletion(courseId: number, sections: CoreCourseSection[], siteId?: string): Promise<void> {
    const changes = await CoreCourseOffline.getCourseManualCompletions(courseId, siteId);
    if (!changes.length) return;

    const byModule = new Map(changes.map((change) => [change.cmid, change]));
    for (const module of CoreCourse.getSectionsModules(sections)) applyChange(module, byModule.get(module.id));
  }

  async loadModuleOfflineCompletion(courseId: number, module: CoreCourseModuleData, siteId?: string): Promise<void> {
    if (!module.completiondata) return;
    const changes = await CoreCourseOffline.getCourseManualCompletions(courseId, siteId);
    applyChange(
      module,
      changes.find(({ cmid }) => cmid === module.id),
    );
  }

  /**
   * Marks an activity as done or, if it was done, as not done. The data change at once, before the site has answered.
   */
  async changeManualCompletion(
    completion?: CoreCourseModuleCompletionData,
  ): Promise<CoreCourseCompletionResult | undefined> {
    if (!completion?.cmid || completion.tracking !== CoreCourseCompletionTracking.COMPLETION_TRACKING_MANUAL)
      return undefined;

    const loading = CoreDomUtils.startModalLoading();
    const { state } = completion;
    completion.state = state === COMPLETION_COMPLETE ? COMPLETION_INCOMPLETE : COMPLETION_COMPLETE;
    try {
      const result = await CoreCourse.markCompletedManually(
        completion.cmid,
        completion.state === COMPLETION_COMPLETE,
        completion.courseId,
      );
      // the change may have been sent, so the old value can be wrong
      completion.offline = result.offline;
      return result;
    } catch (error) {
      completion.state = state;
      void CoreDomUtils.showErrorModalDefault(error, 'core.errorchangecompletion', true);
      return undefined;
    } finally {
      void loading.dismiss(); // not awaited, as pages are told of the change after this
    }
  }
}

/** Adds a change that waits on the device, unless the site has got a newer one. */
function applyChange({ completiondata }: CoreCourseModuleData, change?: CoreCourseManualCompletionRecord): void {
  if (!change || !completiondata || change.timecompleted < completiondata.timecompleted * 1000) return;
  completiondata.state = change.completed;
  completiondata.offline = true;
}
