import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreCourseHelper } from '../services/course-helper';
import type { CoreCourseModuleCompletionData } from '../types';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** The user has marked an activity as done or not done. */
    [CoreEvents.MANUAL_COMPLETION_CHANGED]: {
      completion: CoreCourseModuleCompletionData;
      /** False when the site has refused the change, so that the state is the same as before. */
      changed?: false;
    };
  }
}

/** Marks an activity as done or, if it was done, as not done. All components that show it are told. */
export async function toggleManualCompletion(completion: CoreCourseModuleCompletionData): Promise<void> {
  const result = await CoreCourseHelper.changeManualCompletion(completion);
  CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, result ? { completion } : { completion, changed: false });
}

/** Calls a function when the user marks the activity that a component shows at that moment. */
export function onManualCompletionChange(
  getShown: () => CoreCourseModuleCompletionData | undefined,
  callback: (completion: CoreCourseModuleCompletionData) => void,
): CoreEventObserver {
  return CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => {
    if (completion.cmid === getShown()?.cmid) callback(completion);
  });
}
