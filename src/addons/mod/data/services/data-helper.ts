import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { joinParts } from '@/core/classes/join-parts';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { getDefaultTemplate } from '../classes/templates/default-templates';
import { ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_ENTRY_CHANGED } from '../constants';
import { AddonModData } from './data';
import * as entries from './data-helper/entries';
import * as files from './data-helper/files';
import * as formData from './data-helper/form-data';
import * as templates from './data-helper/templates';
import { AddonModDataOffline } from './data-offline';

/** Prepares entries for display, and reads them from forms. The files in `data-helper/` contain most of the code. */
@Injectable({ providedIn: 'root' })
export class AddonModDataHelperProvider extends joinParts(() => [templates, entries, formData, files]) {
  readonly getDefaultTemplate = getDefaultTemplate;

  /** Approves an entry or takes the approval back, and tells the user the result. Never rejects. */
  async approveOrDisapproveEntry(
    dataId: number,
    entryId: number,
    approve: boolean,
    courseId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreDomUtils.showOperationModals(
      'core.sending',
      true,
      async () => {
        const course = await this.getActivityCourseIdIfNotSet(dataId, courseId, siteId);
        await this.waitForSync(dataId, entryId, siteId);
        await AddonModData.approveEntry(dataId, entryId, approve, course, siteId);
        await this.entryChanged(dataId, entryId, false, siteId);
        void CoreDomUtils.showToast(
          approve ? 'addon.mod_data.recordapproved' : 'addon.mod_data.recorddisapproved',
          true,
          ToastDuration.LONG,
        );
      },
      'addon.mod_data.errorapproving',
    );
  }

  /** Deletes an entry after the user has confirmed it. Never rejects. */
  async showDeleteEntryModal(
    dataId: number,
    entryId: number,
    courseId?: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('addon.mod_data.confirmdeleterecord'))) return;
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        const course = await this.getActivityCourseIdIfNotSet(dataId, courseId, siteId);
        await this.waitForSync(dataId, entryId, siteId);
        // a sync that begins now would send an older change of the entry, and tell that it is gone
        await CoreSync.whileBlocked(ADDON_MOD_DATA_COMPONENT, dataId, `delete${entryId}`, siteId, () =>
          AddonModData.deleteEntry(dataId, entryId, course, siteId),
        );
        // the site may have the new entry all the same
        if (entryId < 0) await this.clearDoubts(dataId, siteId);
        await this.entryChanged(dataId, entryId, true, siteId);
        void CoreDomUtils.showToast('addon.mod_data.recorddeleted', true, ToastDuration.LONG);
      },
      'addon.mod_data.errordeleting',
    );
  }

  async getActivityCourseIdIfNotSet(dataId: number, courseId?: number, siteId?: string): Promise<number> {
    if (courseId) return courseId;
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
    return (await CoreCourse.getModuleBasicInfoByInstance(dataId, 'data', options)).course;
  }

  /**
   * Waits for a running synchronisation, as its changes must not reach the site after the new one. If the entry was
   * sent by it and has another id now, rejects with an error without a message.
   */
  private async waitForSync(dataId: number, entryId: number, siteId: string): Promise<void> {
    const { AddonModDataSync } = await import('./data-sync');
    await AddonModDataSync.waitForSync(dataId, siteId);
    if (entryId > 0) await this.clearDoubts(dataId, siteId);
    if (entryId < 0 && !(await AddonModDataOffline.getEntryActions(dataId, entryId, siteId)).length)
      throw new CoreError('');
  }

  /** If the site can't be asked, changes wait. */
  private async clearDoubts(dataId: number, siteId: string): Promise<void> {
    const { AddonModDataSync } = await import('./data-sync');
    await CoreUtils.ignoreErrors(AddonModDataSync.clearDoubts(dataId, siteId));
  }

  private async entryChanged(dataId: number, entryId: number, isDeleted: boolean, siteId: string): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModData.invalidateEntryData(dataId, entryId, siteId),
      AddonModData.invalidateEntriesData(dataId, siteId),
      // the number of entries that the user still has to add may have changed
      isDeleted && AddonModData.invalidateDatabaseAccessInformationData(dataId, siteId),
    ]);
    CoreEvents.trigger(ADDON_MOD_DATA_ENTRY_CHANGED, { dataId, entryId, ...(isDeleted && { deleted: true }) }, siteId);
  }
}

export const AddonModDataHelper = makeSingletonProxy(AddonModDataHelperProvider);
