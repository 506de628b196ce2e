/*
 * Downloads a survey for offline use and keeps that copy in step with the site. Reading and
 * invalidating are left to AddonModSurvey, and sending to the sync provider. The settings come
 * from a shared constant that the constructor copies onto the instance.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_SURVEY_PREFETCH } from '../../constants';
import { AddonModSurvey } from '../survey';

/** Makes surveys available offline, with their questions while there is something to answer. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after super(), so these values replace those that the base class has set.
    Object.assign(this, ADDON_MOD_SURVEY_PREFETCH);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, async (siteId) => {
      const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId, cmId: module.id };
      // Read first and from the network: the next step needs its id and an up-to-date surveydone.
      // A finished survey gets no questions, as the form is no longer shown.
      const survey = await AddonModSurvey.getSurvey(courseId, module.id, options);
      await Promise.all([
        CoreFilepool.addFilesToQueue(siteId, this.getIntroFilesFromInstance(module, survey), this.component, module.id),
        !survey.surveydone && AddonModSurvey.getQuestions(survey.id, options),
      ]);
    });
  }

  override async getIntroFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // If the survey can't be read, the files are worked out from the module alone.
    const survey = await AddonModSurvey.getSurvey(courseId, module.id).catch(() => undefined);
    return this.getIntroFilesFromInstance(module, survey);
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModSurvey.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId = module.course): Promise<void> {
    await AddonModSurvey.invalidateSurveyData(courseId);
  }

  async sync(
    { instance }: CoreCourseModuleData,
    _courseId: number,
    siteId?: string,
  ): Promise<CoreCourseModuleSyncResult> {
    // imported here, as the sync itself imports this handler to update the download
    const { AddonModSurveySync } = await import('../survey-sync');
    // The instance of the module is the survey id. No user is passed, so the choice is left to
    // syncOne.
    return AddonModSurveySync.syncSurvey(Number(instance), undefined, siteId);
  }
}

export const AddonModSurveyPrefetchHandler = makeSingletonProxy(AddonModSurveyPrefetchHandlerService);
