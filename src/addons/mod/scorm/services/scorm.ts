/*
 * Joins the separate parts into one provider, so that callers find reading, attempts, contents,
 * tracks, grades and package rules in one place. What it adds itself is small: names for
 * constants, a few plain functions as fields, the grade of a single attempt and two log calls. A
 * grade takes two steps, first reading the user data from the site or the device, then calculating
 * from it without further requests.
 */
import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_SCORM_COMPONENT as COMPONENT,
  AddonModScormForceAttempt,
  AddonModScormGradedAttempt,
  AddonModScormGradeMethod,
  AddonModScormMode,
  AddonModScormPlayEvent,
  AddonModScormSkipView,
} from '../constants';
import type { AddonModScormAttemptGrade, AddonModScormRecord } from '../types';
import { AddonModScormAttempts, determineAttemptAndMode, isStatusIncomplete } from './scorm/attempts';
import * as grades from './scorm/grades';
import * as packages from './scorm/package';
import { evalPrerequisites } from './scorm/prerequisites';
import { AddonModScormReads } from './scorm/reads';
import * as support from './scorm/support';
import { AddonModScormToc, formatTocToArray, getScoStatusIcon } from './scorm/toc';
import { AddonModScormTracks } from './scorm/tracks';

/**
 * Learning packages and the attempts at them: what the site knows, what it is told, and the rules about attempts and
 * grades. The parts in `scorm/` do the work.
 */
@Injectable({ providedIn: 'root' })
export class AddonModScormProvider extends joinParts(() => [
  AddonModScormReads,
  AddonModScormAttempts,
  AddonModScormToc,
  AddonModScormTracks,
  grades,
  support,
  packages,
]) {
  /**
   * The same values as in the constants, under the names of this class, so either form can be
   * compared with a setting or used to listen for an event.
   */
  static readonly COMPONENT = COMPONENT;
  static readonly GRADESCOES = AddonModScormGradeMethod.SCOES;
  static readonly GRADEHIGHEST = AddonModScormGradeMethod.HIGHEST;
  static readonly GRADEAVERAGE = AddonModScormGradeMethod.AVERAGE;
  static readonly GRADESUM = AddonModScormGradeMethod.SUM;
  static readonly HIGHESTATTEMPT = AddonModScormGradedAttempt.HIGHEST;
  static readonly AVERAGEATTEMPT = AddonModScormGradedAttempt.AVERAGE;
  static readonly FIRSTATTEMPT = AddonModScormGradedAttempt.FIRST;
  static readonly LASTATTEMPT = AddonModScormGradedAttempt.LAST;
  static readonly MODEBROWSE = AddonModScormMode.BROWSE;
  static readonly MODENORMAL = AddonModScormMode.NORMAL;
  static readonly MODEREVIEW = AddonModScormMode.REVIEW;
  static readonly SCORM_FORCEATTEMPT_NO = AddonModScormForceAttempt.NO;
  static readonly SCORM_FORCEATTEMPT_ONCOMPLETE = AddonModScormForceAttempt.ON_COMPLETE;
  static readonly SCORM_FORCEATTEMPT_ALWAYS = AddonModScormForceAttempt.ALWAYS;
  static readonly SKIPVIEW_NEVER = AddonModScormSkipView.NEVER;
  static readonly SKIPVIEW_FIRST = AddonModScormSkipView.FIRST;
  static readonly SKIPVIEW_ALWAYS = AddonModScormSkipView.ALWAYS;
  static readonly LAUNCH_NEXT_SCO_EVENT = AddonModScormPlayEvent.LAUNCH_NEXT_SCO;
  static readonly LAUNCH_PREV_SCO_EVENT = AddonModScormPlayEvent.LAUNCH_PREV_SCO;
  static readonly UPDATE_TOC_EVENT = AddonModScormPlayEvent.UPDATE_TOC;
  static readonly GO_OFFLINE_EVENT = AddonModScormPlayEvent.GO_OFFLINE;
  static readonly DATA_SENT_EVENT = AddonModScormPlayEvent.DATA_SENT;

  /**
   * Set one by one because they are exported next to a part or from a module that isn't joined
   * above. The exports of `grades`, `support` and `packages` need no such line.
   */
  readonly determineAttemptAndMode = determineAttemptAndMode;
  readonly isStatusIncomplete = isStatusIncomplete;
  readonly evalPrerequisites = evalPrerequisites;
  readonly formatTocToArray = formatTocToArray;
  readonly getScoStatusIcon = getScoStatusIcon;

  /**
   * With `offline` the data stored on the device is graded, else that of the site. An attempt
   * without any data gets a score of 0 and counts as not completed; a failed read rejects.
   */
  async getAttemptGrade(
    scorm: AddonModScormRecord,
    attempt: number,
    offline = false,
    siteId?: string,
  ): Promise<AddonModScormAttemptGrade> {
    const data = await this.getScormUserData(scorm.id, attempt, { offline, cmId: scorm.coursemodule, siteId });
    return grades.gradeAttempt(scorm, attempt, data);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_scorm_view_scorm', { scormid: id }, COMPONENT, id, siteId);
  }

  /**
   * Logged under the id of the package, like a view of it; the part appears just in the
   * parameters.
   */
  async logLaunchSco(scormId: number, scoId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log(
      'mod_scorm_launch_sco',
      { scormid: scormId, scoid: scoId },
      COMPONENT,
      scormId,
      siteId,
    );
  }
}

/**
 * For callers that don't inject the provider, such as the tests.
 */
export const AddonModScorm = makeSingletonProxy(AddonModScormProvider);
