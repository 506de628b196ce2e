/*
 * Turns links to a single competency, in a course or in a plan, into the app page that lists the
 * competencies there. The pattern picks the links, and getTarget derives the path and the user
 * from their parameters.
 */
import { Injectable } from '@angular/core';
import { getLinkCourseId } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonCompetencyLinkHandlerBase, type AddonCompetencyLinkTarget, readId } from '../../classes/link-handler';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE, ADDON_COMPETENCY_LEARNING_PLANS_PAGE } from '../../constants';

/** Opens the competencies of a course or a plan from a link to one of them. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyCompetencyLinkHandlerService extends AddonCompetencyLinkHandlerBase {
  override name = 'AddonCompetencyCompetencyLinkHandler';
  /**
   * Not anchored at the start, so it also matches sites installed in a subfolder.
   */
  override pattern = /\/admin\/tool\/lp\/(user_competency_in_course|user_competency_in_plan)\.php/;

  protected override getTarget(
    params: CoreContentLinksParams,
    contextCourseId?: number,
  ): AddonCompetencyLinkTarget | undefined {
    const courseId = getLinkCourseId(params, contextCourseId);
    const planId = readId(params['planid']);
    const userId = readId(params['userid']);
    // A course id wins over a plan id. With no course and planid 5, the path goes to the
    // competencies of plan 5; with neither, there is no target.
    if (courseId) return { path: `course/${courseId}/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`, userId };
    return planId
      ? { path: `${ADDON_COMPETENCY_LEARNING_PLANS_PAGE}/${planId}/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`, userId }
      : undefined;
  }
}

export const AddonCompetencyCompetencyLinkHandler = makeSingletonProxy(AddonCompetencyCompetencyLinkHandlerService);
