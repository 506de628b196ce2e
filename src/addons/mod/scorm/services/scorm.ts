import { inject, Injectable } from '@angular/core';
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
export class AddonModScormProvider {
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

  private readonly reads = inject(AddonModScormReads);
  private readonly attempts = inject(AddonModScormAttempts);
  private readonly toc = inject(AddonModScormToc);
  private readonly tracks = inject(AddonModScormTracks);

  // What the site knows.
  readonly getScormByField = this.reads.getScormByField.bind(this.reads);
  readonly getScorm = this.reads.getScorm.bind(this.reads);
  readonly getScormById = this.reads.getScormById.bind(this.reads);
  readonly getScos = this.reads.getScos.bind(this.reads);
  readonly getOrganizations = this.reads.getOrganizations.bind(this.reads);
  readonly getScormUserData = this.reads.getScormUserData.bind(this.reads);
  readonly getScormUserDataOnline = this.reads.getScormUserDataOnline.bind(this.reads);
  readonly getAccessInformation = this.reads.getAccessInformation.bind(this.reads);
  readonly getAttemptCount = this.reads.getAttemptCount.bind(this.reads);
  readonly getAttemptCountOnline = this.reads.getAttemptCountOnline.bind(this.reads);

  // What is to be read from the site again.
  readonly invalidateScormData = this.reads.invalidateScormData.bind(this.reads);
  readonly invalidateScos = this.reads.invalidateScos.bind(this.reads);
  readonly invalidateScormUserData = this.reads.invalidateScormUserData.bind(this.reads);
  readonly invalidateAttemptCount = this.reads.invalidateAttemptCount.bind(this.reads);
  readonly invalidateAccessInformation = this.reads.invalidateAccessInformation.bind(this.reads);
  readonly invalidateAllScormData = this.reads.invalidateAllScormData.bind(this.reads);
  readonly invalidateContent = this.reads.invalidateContent.bind(this.reads);

  // Attempts.
  readonly getScosWithData = this.attempts.getScosWithData.bind(this.attempts);
  readonly isAttemptIncomplete = this.attempts.isAttemptIncomplete.bind(this.attempts);
  readonly determineAttemptAndMode = determineAttemptAndMode;
  readonly isStatusIncomplete = isStatusIncomplete;
  readonly evalPrerequisites = evalPrerequisites;
  readonly getOrganizationToc = this.toc.getOrganizationToc.bind(this.toc);
  readonly formatTocToArray = formatTocToArray;
  readonly getScoStatusIcon = getScoStatusIcon;

  // What the site or the device is told.
  readonly saveTracks = this.tracks.saveTracks.bind(this.tracks);
  readonly saveTracksOnline = this.tracks.saveTracksOnline.bind(this.tracks);
  readonly saveTracksSync = this.tracks.saveTracksSync.bind(this.tracks);
  readonly saveTracksSyncOnline = this.tracks.saveTracksSyncOnline.bind(this.tracks);
  readonly updateUserDataAfterSave = this.tracks.updateUserDataAfterSave.bind(this.tracks);

  // Grades.
  readonly calculateScormGrade = grades.calculateScormGrade;
  readonly formatGrade = grades.formatGrade;
  readonly getScormGradeMethod = grades.getScormGradeMethod;
  readonly countAttemptsLeft = grades.countAttemptsLeft;

  // The package.
  readonly isScormUnsupported = support.isScormUnsupported;
  readonly isScormValidVersion = support.isScormValidVersion;
  readonly isScormDownloadable = support.isScormDownloadable;
  readonly isValidPackageUrl = support.isValidPackageUrl;
  readonly isScormClosed = support.isScormClosed;
  readonly isScormOpen = support.isScormOpen;
  readonly displayTocInPlayer = support.displayTocInPlayer;
  readonly getPackageUrl = support.getPackageUrl;
  readonly calculateScormSize = packages.calculateScormSize;
  readonly getScormFolder = packages.getScormFolder;
  readonly getScormFileList = packages.getScormFileList;
  readonly shouldDownloadMainFile = packages.shouldDownloadMainFile;
  readonly getScoSrc = packages.getScoSrc;
  readonly isExternalLink = packages.isExternalLink;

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

export const AddonModScorm = makeSingletonProxy(AddonModScormProvider);
