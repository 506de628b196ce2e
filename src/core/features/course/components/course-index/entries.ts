import { CoreCourseHelper } from '../../services/course-helper';
import { type CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';

/** An activity in the course index. */
export interface CoreCourseIndexModuleEntry {
  id: number;
  name: string;
  /** Id of the course. */
  course: number;
  visible: boolean;
  uservisible: boolean;
  indented: boolean;
  /** Undefined when it isn't to be shown. */
  completionStatus?: CoreCourseCompletionState;
}

export interface CoreCourseIndexSectionEntry {
  id: number;
  name: string;
  /** Whether the section has conditions that keep the user out. */
  availabilityinfo: boolean;
  visible: boolean;
  uservisible: boolean;
  expanded: boolean;
  /** Whether it is the current section of the course's format. */
  highlighted: boolean;
  hasVisibleModules: boolean;
  modules: CoreCourseIndexModuleEntry[];
}

export function toModuleEntry(
  module: CoreCourseModuleData,
  section: CoreCourseSection,
  showCompletion: boolean,
  canIndent: boolean,
): CoreCourseIndexModuleEntry {
  const { id, name, course, visible, completion, completiondata } = module;
  const isTracked = showCompletion && completion !== CoreCourseCompletionTracking.COMPLETION_TRACKING_NONE;
  return {
    id,
    name,
    course,
    visible: !!visible,
    uservisible: CoreCourseHelper.canUserViewModule(module, section),
    indented: canIndent && module.indent > 0,
    completionStatus: isTracked ? completiondata?.state : undefined,
  };
}

/** Whether a course shows users which activities they have completed. */
export function showsCompletion({
  enablecompletion,
  completionusertracked,
  showcompletionconditions,
}: CoreCoursePageCourse): boolean {
  return !!enablecompletion && completionusertracked !== false && (showcompletionconditions ?? true);
}
