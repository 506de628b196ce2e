/*
 * Makes comments one of the plugins of a submission. It offers a component for viewing only and
 * fetches the comments ahead of time, but adds nothing to the data that is sent when a submission
 * is saved.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModAssignSubmissionHandler } from '../../services/submission-delegate';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '../../types';
import { ASSIGN_COMMENTS_AREA, ASSIGN_COMMENTS_COMPONENT } from './constants';

/** Comments on a submission. They are written on a page of their own, not with the work. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionCommentsHandlerService implements AddonModAssignSubmissionHandler {
  name = 'AddonModAssignSubmissionCommentsHandler';
  type = 'comments';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  isEnabledForEdit(): boolean {
    return true;
  }

  canEditOffline(): boolean {
    return true;
  }

  isOnSite(): boolean {
    return true;
  }

  async getComponent(_plugin: AddonModAssignPlugin, edit = false): Promise<Type<unknown> | undefined> {
    // An edit gets no component, so the form has no part for comments.
    return edit ? undefined : (await import('../submission.module')).AddonModAssignSubmissionCommentsComponent;
  }

  async prefetch(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    _plugin: AddonModAssignPlugin,
    siteId?: string,
  ): Promise<void> {
    // These values have the same order as in the invalidate method of the component. The const
    // assertion keeps them a tuple, which spreading into separate parameters needs.
    const item = ['module', assign.cmid, ASSIGN_COMMENTS_COMPONENT, submission.id, ASSIGN_COMMENTS_AREA] as const;
    // A prefetch has to bring fresh data, hence the network only. An error isn't caught here and
    // reaches the caller.
    await CoreComments.getComments(...item, 0, siteId, CoreSitesReadingStrategy.ONLY_NETWORK);
  }
}

export const AddonModAssignSubmissionCommentsHandler = makeSingletonProxy(
  AddonModAssignSubmissionCommentsHandlerService,
);
