/*
 * Joins the reading, writing and invalidating parts and the functions of `states` into one
 * service, which the rest of the app reaches through the `AddonModAssign` proxy. The class itself
 * adds two questions about plugins and grading. The second is answered from the fields of the
 * submission where they suffice, and asks for the submission status where they don't.
 */
import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import * as constants from '../constants';
import type { AddonModAssignPlugin, AddonModAssignSubmissionFormatted } from '../types';
import { AddonModAssignInvalidation } from './assign/invalidation';
import { AddonModAssignReads } from './assign/reads';
import * as states from './assign/states';
import { AddonModAssignWrites } from './assign/writes';
import { AddonModAssignSubmissionDelegate } from './submission-delegate';

/**
 * Reads assignments from the site, and sends submissions and grades. The files in `assign/` contain most of the code.
 */
@Injectable({ providedIn: 'root' })
export class AddonModAssignProvider extends joinParts(() => [
  AddonModAssignReads,
  AddonModAssignWrites,
  AddonModAssignInvalidation,
  states,
]) {
  static readonly COMPONENT = constants.ADDON_MOD_ASSIGN_COMPONENT;
  static readonly UNLIMITED_ATTEMPTS = constants.ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS;
  static readonly WARN_GROUPS_REQUIRED = constants.ADDON_MOD_ASSIGN_WARN_GROUPS_REQUIRED;
  static readonly WARN_GROUPS_OPTIONAL = constants.ADDON_MOD_ASSIGN_WARN_GROUPS_OPTIONAL;
  static readonly SUBMISSION_SAVED_EVENT = constants.ADDON_MOD_ASSIGN_SUBMISSION_SAVED_EVENT;
  static readonly SUBMITTED_FOR_GRADING_EVENT = constants.ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT;
  static readonly GRADED_EVENT = constants.ADDON_MOD_ASSIGN_GRADED_EVENT;
  static readonly STARTED_EVENT = constants.ADDON_MOD_ASSIGN_STARTED_EVENT;

  /** Names of the plugins that can't be edited in the app. */
  async getUnsupportedEditPlugins(plugins: AddonModAssignPlugin[]): Promise<string[]> {
    // The checks run side by side and each adds its name when it ends, so the order of the names
    // can differ from that of the plugins.
    const unsupported: string[] = [];
    await Promise.all(
      plugins.map(async ({ type, name }) => {
        if (!(await AddonModAssignSubmissionDelegate.isPluginSupportedForEdit(type))) unsupported.push(name);
      }),
    );
    return unsupported;
  }

  /** Whether the submission has not been graded yet, or was changed since. */
  async needsSubmissionToBeGraded(submission: AddonModAssignSubmissionFormatted, assignId: number): Promise<boolean> {
    const { status, gradingstatus, submitid: userId, blindid, timemodified } = submission;
    // Work that is new or still a draft is not waiting for a teacher.
    if (status !== constants.AddonModAssignSubmissionStatuses.SUBMITTED) return false;
    // A missing grading status, or one that isn't shown as a success, already settles the answer
    // and saves a request.
    if (!gradingstatus || states.getSubmissionGradingStatusColor(gradingstatus) !== 'success') return true;

    // With hidden names `submitid` is the number of the participant instead of a user id, so the
    // request has to say which of the two it is.
    const { feedback } = await this.getSubmissionStatus(assignId, { userId, isBlind: !!blindid });
    // Work graded at 100 and changed at 150 needs a new grade; graded at 150 and changed at 100 or
    // at 150, it doesn't.
    return !feedback?.gradeddate || feedback.gradeddate < timemodified;
  }
}

export const AddonModAssign = makeSingletonProxy(AddonModAssignProvider);
