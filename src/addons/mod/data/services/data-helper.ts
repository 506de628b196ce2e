import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { getDefaultTemplate } from '../classes/templates/default-templates';
import { ADDON_MOD_DATA_ENTRY_CHANGED } from '../constants';
import { AddonModData } from './data';
import * as entries from './data-helper/entries';
import * as files from './data-helper/files';
import * as formData from './data-helper/form-data';
import * as templates from './data-helper/templates';
import { AddonModDataOffline } from './data-offline';

/** Turns entries into what is seen of them, and forms into entries. The parts in `data-helper/` do the work. */
@Injectable({ providedIn: 'root' })
export class AddonModDataHelperProvider {
  readonly getTemplate = templates.getTemplate;
  readonly getDefaultTemplate = getDefaultTemplate;
  readonly displayShowFields = templates.displayShowFields;
  readonly getActions = templates.getActions;

  readonly fetchEntries = entries.fetchEntries;
  readonly fetchEntry = entries.fetchEntry;
  readonly applyOfflineActions = entries.applyOfflineActions;

  readonly getEditDataFromForm = formData.getEditDataFromForm;
  readonly getEditTmpFiles = formData.getEditTmpFiles;
  readonly hasEditDataChanged = formData.hasEditDataChanged;

  readonly getStoredFiles = files.getStoredFiles;
  readonly storeFiles = files.storeFiles;
  readonly uploadOrStoreFiles = files.uploadOrStoreFiles;

  /** Judges an entry and tells the user of it. Never rejects. */
  async approveOrDisapproveEntry(
    dataId: number, entryId: number, approve: boolean, courseId?: number, siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      const course = await this.getActivityCourseIdIfNotSet(dataId, courseId, siteId);
      await this.waitForSync(dataId, entryId, siteId);
      await AddonModData.approveEntry(dataId, entryId, approve, course, siteId);
      await this.entryChanged(dataId, entryId, false, siteId);
      void CoreDomUtils.showToast(approve ? 'addon.mod_data.recordapproved' : 'addon.mod_data.recorddisapproved', true, ToastDuration.LONG);
    }, 'addon.mod_data.errorapproving');
  }

  /** Deletes an entry if the user really wants that. Never rejects. */
  async showDeleteEntryModal(dataId: number, entryId: number, courseId?: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('addon.mod_data.confirmdeleterecord'))) return;
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      await this.waitForSync(dataId, entryId, siteId);
      await AddonModData.deleteEntry(dataId, entryId, await this.getActivityCourseIdIfNotSet(dataId, courseId, siteId), siteId);
      await this.entryChanged(dataId, entryId, true, siteId);
      void CoreDomUtils.showToast('addon.mod_data.recorddeleted', true, ToastDuration.LONG);
    }, 'addon.mod_data.errordeleting');
  }

  async getActivityCourseIdIfNotSet(dataId: number, courseId?: number, siteId?: string): Promise<number> {
    if (courseId) return courseId;
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    return (await CoreCourse.getModuleBasicInfoByInstance(dataId, 'data', options)).course;
  }

  /** What a sync is sending must not arrive after what comes now. Rejects, without words, when the entry has got another id by that. */
  private async waitForSync(dataId: number, entryId: number, siteId: string): Promise<void> {
    const { AddonModDataSync } = await import('./data-sync');
    await AddonModDataSync.waitForSync(dataId, siteId);
    if (entryId < 0 && !(await AddonModDataOffline.getEntryActions(dataId, entryId, siteId)).length) throw new CoreError('');
  }

  private async entryChanged(dataId: number, entryId: number, isDeleted: boolean, siteId: string): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModData.invalidateEntryData(dataId, entryId, siteId), AddonModData.invalidateEntriesData(dataId, siteId),
      isDeleted && AddonModData.invalidateDatabaseAccessInformationData(dataId, siteId), // there may be a number of entries to add
    ]);
    CoreEvents.trigger(ADDON_MOD_DATA_ENTRY_CHANGED, { dataId, entryId, ...isDeleted && { deleted: true } }, siteId);
  }
}

export const AddonModDataHelper = makeSingletonProxy(AddonModDataHelperProvider);
