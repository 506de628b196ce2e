// Names of the pages. Their paths are made of these.
export const ADDON_COMPETENCY_LEARNING_PLANS_PAGE = 'learning-plans';
export const ADDON_COMPETENCY_COMPETENCIES_PAGE = 'competencies';
export const ADDON_COMPETENCY_SUMMARY_PAGE = 'summary';

/** How far a learning plan is. */
export enum AddonCompetencyPlanStatus {
  DRAFT = 0,
  ACTIVE = 1,
  COMPLETE = 2,
  WAITING_FOR_REVIEW = 3,
  IN_REVIEW = 4,
}

/** Whether somebody has asked for a look at what he has learnt. */
export enum AddonCompetencyReviewStatus {
  IDLE = 0,
  WAITING_FOR_REVIEW = 1,
  IN_REVIEW = 2,
}
