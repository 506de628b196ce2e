/*
 * Downloads a choice with all that is needed to show it without a connection. The choice is read
 * first, because its id is needed to ask for options and results; the results in turn name the
 * people whose profiles and pictures are fetched. The other methods pass on to the choice service
 * or, for sending answers, to the sync service.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_CHOICE_PREFETCH } from '../../constants';
import { AddonModChoice } from '../choice';

/** Makes choices available offline, with their results and the people in them. */
@Injectable({ providedIn: 'root' })
export class AddonModChoicePrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Must follow super(), so that these settings replace those that the base class has set. The
    // component used for the files below is one of them.
    Object.assign(this, ADDON_MOD_CHOICE_PREFETCH);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchChoice(module, courseId, siteId));
  }

  override async getIntroFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // A failed read is not passed on: the files are then looked up from the module alone.
    const choice = await AddonModChoice.getChoice(courseId, module.id).catch(() => undefined);
    return this.getIntroFilesFromInstance(module, choice);
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModChoice.invalidateContent(moduleId, courseId);
  }

  /**
   * Makes only the choice records of the course old. Options, results and files keep their state,
   * unlike in invalidateContent.
   */
  override async invalidateModule(module: CoreCourseModuleData, courseId = module.course): Promise<void> {
    await AddonModChoice.invalidateChoiceData(courseId);
  }

  async sync(
    { instance }: CoreCourseModuleData,
    _courseId: number,
    siteId?: string,
  ): Promise<CoreCourseModuleSyncResult> {
    // imported here, as the sync itself imports this handler to update the download
    const { AddonModChoiceSync } = await import('../choice-sync');
    // The sync goes by the id of the choice, which is the module's instance and not its own id.
    return AddonModChoiceSync.syncChoice(Number(instance), undefined, siteId);
  }

  private async prefetchChoice(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // A download has to bring the present state, so stored answers won't do. The cmId ties what is
    // read to this module.
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId, cmId: module.id };
    const choice = await AddonModChoice.getChoice(courseId, module.id, options);
    // These need only the choice and not each other, so they run side by side; the first failure
    // rejects the whole.
    await Promise.all([
      AddonModChoice.getOptions(choice.id, options),
      this.prefetchResults(choice.id, courseId, options),
      CoreFilepool.addFilesToQueue(siteId, this.getIntroFilesFromInstance(module, choice), this.component, module.id),
    ]);
  }

  private async prefetchResults(
    choiceId: number,
    courseId: number,
    options: { siteId: string; cmId: number },
  ): Promise<void> {
    // The type of options leaves out the reading strategy, but the object from prefetchChoice
    // still carries it, so the results come from the network too. Someone who chose two options is
    // in this list twice.
    const people = (await AddonModChoice.getResults(choiceId, options)).flatMap(({ userresponses }) => userresponses);
    // The id of a user is optional in the results, so entries without one are dropped here. They
    // stay in people, which is used for the pictures.
    const userIds = people.map(({ userid }) => userid).filter(Boolean);
    await Promise.all([
      CoreUser.prefetchProfiles(userIds, courseId, options.siteId),
      CoreUser.prefetchUserAvatars(people, 'profileimageurl', options.siteId),
    ]);
  }
}

export const AddonModChoicePrefetchHandler = makeSingletonProxy(AddonModChoicePrefetchHandlerService);
