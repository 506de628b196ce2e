/*
 * Gives the competency pages two things they share: the profile of another user, and readable
 * names for numeric statuses. Both name methods go through one lookup and differ only in the table
 * they pass, so a new status needs just a new entry there.
 */
import { Injectable } from '@angular/core';
import { CoreUser, type CoreUserProfile } from '@/core/features/user/services/user';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { AddonCompetencyPlanStatus, AddonCompetencyReviewStatus } from '../constants';

/**
 * Typed by number with possibly undefined texts, because a status may come in that has no entry
 * here.
 */
const PLAN_STATUS_TEXTS: Record<number, string | undefined> = {
  [AddonCompetencyPlanStatus.DRAFT]: 'addon.competency.planstatusdraft',
  [AddonCompetencyPlanStatus.ACTIVE]: 'addon.competency.planstatusactive',
  [AddonCompetencyPlanStatus.COMPLETE]: 'addon.competency.planstatuscomplete',
  [AddonCompetencyPlanStatus.WAITING_FOR_REVIEW]: 'addon.competency.planstatuswaitingforreview',
  [AddonCompetencyPlanStatus.IN_REVIEW]: 'addon.competency.planstatusinreview',
};

const REVIEW_STATUS_TEXTS: Record<number, string | undefined> = {
  [AddonCompetencyReviewStatus.IDLE]: 'addon.competency.usercompetencystatus_idle',
  [AddonCompetencyReviewStatus.WAITING_FOR_REVIEW]: 'addon.competency.usercompetencystatus_waitingforreview',
  [AddonCompetencyReviewStatus.IN_REVIEW]: 'addon.competency.usercompetencystatus_inreview',
};

/**
 * A status without an entry is shown as its number, so an unlisted 99 would become "99" instead of
 * an error or an empty label.
 */
const nameOf = (status: number, texts: Record<number, string | undefined>): string =>
  texts[status] ? Translate.instant(texts[status]) : String(status);

/** What the pages with competencies have in common. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyHelperProvider {
  /** Somebody else's profile; nothing for the user himself. */
  async getProfile(userId?: number): Promise<CoreUserProfile | undefined> {
    // A missing id, 0 and the current user's own id all give undefined without a request, so
    // callers can take a profile as the sign that somebody else is shown.
    return userId && userId !== CoreSites.getCurrentSiteUserId()
      ? CoreUser.getProfile(userId, undefined, true)
      : undefined;
  }

  getPlanStatusName(planStatus: number): string {
    return nameOf(planStatus, PLAN_STATUS_TEXTS);
  }

  getCompetencyStatusName(competencyStatus: number): string {
    return nameOf(competencyStatus, REVIEW_STATUS_TEXTS);
  }
}

export const AddonCompetencyHelper = makeSingletonProxy(AddonCompetencyHelperProvider);
