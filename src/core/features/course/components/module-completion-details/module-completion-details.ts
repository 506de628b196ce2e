import { Component, Input, type OnInit } from '@angular/core';
import { CoreUser } from '@/core/features/user/services/user';
import { Translate } from '@/core/singletons';
import { CoreCourseCompletionState } from '../../constants';
import type { CoreCourseModuleCompletionData, CoreCourseModuleCompletionRule } from '../../types';

const { COMPLETION_COMPLETE, COMPLETION_COMPLETE_PASS, COMPLETION_COMPLETE_FAIL, COMPLETION_INCOMPLETE } =
  CoreCourseCompletionState;

/** A condition for completing the activity, and whether the user has met it. */
interface CompletionCondition {
  description: string;
  /**
   * The icon and the colour of its state, with the key of the text for screen readers. Undefined when the state is
   * unknown.
   */
  mark?: (typeof MARKS)[keyof typeof MARKS];
  accessibleDescription?: string;
}

const MARKS = {
  done: { text: 'core.course.completion_automatic:done', icon: 'fas-check', color: 'success' },
  failed: { text: 'core.course.completion_automatic:failed', icon: 'fas-xmark', color: 'danger' },
  todo: { text: 'core.course.completion_automatic:todo', icon: 'fas-circle', color: '' },
};

const MARKS_BY_STATE: Partial<Record<number, (typeof MARKS)[keyof typeof MARKS]>> = {
  [COMPLETION_COMPLETE]: MARKS.done,
  [COMPLETION_COMPLETE_PASS]: MARKS.done,
  [COMPLETION_COMPLETE_FAIL]: MARKS.failed,
  [COMPLETION_INCOMPLETE]: MARKS.todo,
};

/** Lists the conditions for completing an activity. */
@Component({
  selector: 'core-course-module-completion-details',
  templateUrl: './module-completion-details.html',
  styleUrl: './module-completion-details.scss',
  standalone: false,
})
export class CoreCourseModuleCompletionDetailsComponent implements OnInit {
  @Input() completion?: CoreCourseModuleCompletionData;

  isTrackedUser = false;
  isManual = false;
  conditions: CompletionCondition[] = [];

  async ngOnInit(): Promise<void> {
    if (!this.completion) return;
    const { isautomatic, istrackeduser, details = [], overrideby, courseId } = this.completion;
    this.isManual = !isautomatic;
    this.isTrackedUser = !!istrackeduser;

    const setby =
      overrideby && details.length ? await CoreUser.getUserFullNameWithDefault(overrideby, courseId) : undefined;
    this.conditions = details.map((rule) => toCondition(rule, setby));
  }
}

/** @param setby Name of the user who has changed the state by hand. */
function toCondition(
  { rulevalue: { status, description } }: CoreCourseModuleCompletionRule,
  setby?: string,
): CompletionCondition {
  const mark = MARKS_BY_STATE[status];
  if (setby === undefined) return { description, mark };

  const key = `core.course.completion_setby:auto:${mark === MARKS.done ? 'done' : 'todo'}`;
  return {
    description,
    mark,
    accessibleDescription: Translate.instant(key, { $a: { condition: description, setby } }),
  };
}
