import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreCourseHelper } from '../services/course-helper';
import type { CoreCourseModuleCompletionData } from '../types';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** The user has marked an activity as done or not done. */
    [CoreEvents.MANUAL_COMPLETION_CHANGED]: {
      completion: CoreCourseModuleCompletionData;
      /** False when that was refused, so that the state is what it was. */
      changed?: false;
    };
  }
}

/** Marks an activity as done, or as not done if it was, and tells all that show it. */
export async function toggleManualCompletion(completion: CoreCourseModuleCompletionData): Promise<void> {
  const result = await CoreCourseHelper.changeManualCompletion(completion);
  CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, result ? { completion } : { completion, changed: false });
}

/** Hears of changes of the activity that a component shows at the time. */
export function onManualCompletionChange(
  getShown: () => CoreCourseModuleCompletionData | undefined, callback: (completion: CoreCourseModuleCompletionData) => void,
): CoreEventObserver {
  return CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => {
    if (completion.cmid === getShown()?.cmid) callback(completion);
  });
}
