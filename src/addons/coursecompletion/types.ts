/** How far somebody has got in a course. */
export interface AddonCourseCompletionCourseCompletionStatus {
  completed: boolean;
  /** 1 when all criteria are required, 2 when one is enough. */
  aggregation: number;
  completions: AddonCourseCompletionCourseCompletionCriterion[];
}

export interface AddonCourseCompletionCourseCompletionCriterion {
  type: number;
  complete: boolean;
  /** In seconds; 0 or nothing for not yet. */
  timecompleted?: number | null;
  /** HTML. */
  details: Record<'type' | 'criteria' | 'requirement' | 'status', string>;
}
