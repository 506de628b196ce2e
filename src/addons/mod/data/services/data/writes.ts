import { Injectable } from '@angular/core';
import type { Sent } from '@/core/classes/arrived';
import { sendOrStore, trySending } from '@/core/classes/send-or-store';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_DATA_COMPONENT, AddonModDataEntryAction } from '../../constants';
import type {
  AddonModDataEditItem,
  AddonModDataFieldNotification,
  AddonModDataFieldRecord,
  AddonModDataSaveResult,
} from '../../types';
import { AddonModDataFieldsDelegate } from '../data-fields-delegate';
import { AddonModDataOffline } from '../data-offline';
import type { AddonModDataOfflineAction } from '../database';

/** Sends changes to the site. If that isn't possible, they are stored on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModDataWrites {
  /**
   * Adds an entry. If the site refuses it, the result contains the reasons.
   *
   * @param entryId Negative id of the entry on the device.
   * @param forceOffline Whether to store the entry on the device even if there is a connection.
   */
  async addEntry(
    dataId: number,
    entryId: number,
    courseId: number,
    contents: AddonModDataEditItem[],
    groupId: number | undefined,
    fields: AddonModDataFieldRecord[],
    siteId = CoreSites.getCurrentSiteId(),
    forceOffline = false,
  ): Promise<AddonModDataSaveResult> {
    return this.save(
      AddonModDataEntryAction.ADD,
      { dataId, entryId, courseId, siteId, fields, contents, forceOffline },
      {
        send: () => this.addEntryOnline(dataId, contents, groupId, siteId),
        isAccepted: ({ newentryid }) => !!newentryid,
        store: async (place) => {
          const { entryid } = await AddonModDataOffline.saveEntry(
            dataId,
            entryId,
            AddonModDataEntryAction.ADD,
            courseId,
            groupId,
            contents,
            undefined,
            place,
          );
          return { newentryid: entryid, sent: false };
        },
      },
    );
  }

  /** The same for an entry that the site already has. */
  async editEntry(
    dataId: number,
    entryId: number,
    courseId: number,
    contents: AddonModDataEditItem[],
    fields: AddonModDataFieldRecord[],
    siteId = CoreSites.getCurrentSiteId(),
    forceOffline = false,
  ): Promise<AddonModDataSaveResult> {
    return this.save(
      AddonModDataEntryAction.EDIT,
      { dataId, entryId, courseId, siteId, fields, contents, forceOffline },
      {
        send: () => this.editEntryOnline(entryId, contents, siteId),
        isAccepted: ({ updated }) => !!updated,
        store: async (place) => {
          await AddonModDataOffline.saveEntry(
            dataId,
            entryId,
            AddonModDataEntryAction.EDIT,
            courseId,
            0,
            contents,
            undefined,
            place,
          );
          return { updated: true, sent: false };
        },
      },
    );
  }

  async deleteEntry(
    dataId: number,
    entryId: number,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const stored = await CoreUtils.ignoreErrors(
      AddonModDataOffline.getEntry(dataId, entryId, AddonModDataEntryAction.ADD, siteId),
    );
    if (stored) {
      if (stored.sentat) await this.deleteArrivedEntry(stored, siteId);
      return AddonModDataOffline.deleteAllEntryActions(dataId, entryId, siteId); // the entry only exists on the device
    }
    await sendOrStore({
      siteId,
      // a deletion has no content that could change
      version: null,
      send: () => this.deleteEntryOnline(entryId, siteId),
      store: (place, sent) => this.storeAction(dataId, entryId, AddonModDataEntryAction.DELETE, courseId, place, sent),
      forget: () => AddonModDataOffline.deleteAllEntryActions(dataId, entryId, siteId),
    });
  }

  /**
   * Approves an entry or takes the approval back. Answers `undefined` if this only undoes the opposite change, which
   * was not sent yet.
   */
  async approveEntry(
    dataId: number,
    entryId: number,
    approve: boolean,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<{ sent: boolean } | undefined> {
    const [action, opposite] = approve
      ? [AddonModDataEntryAction.APPROVE, AddonModDataEntryAction.DISAPPROVE]
      : [AddonModDataEntryAction.DISAPPROVE, AddonModDataEntryAction.APPROVE];
    const before = await CoreUtils.ignoreErrors(AddonModDataOffline.getEntry(dataId, entryId, opposite, siteId));
    if (before) {
      await CoreUtils.ignoreErrors(AddonModDataOffline.deleteEntry(dataId, entryId, opposite, siteId));
      // if it was sent without getting an answer, the site may have received it, so the new change must be sent as well
      if (!before.sentat) return undefined;
    }
    const store = (place: string, sent?: Sent<null>) =>
      this.storeAction(dataId, entryId, action, courseId, place, sent);
    if (entryId > 0) {
      const send = (): Promise<void> => this.approveEntryOnline(entryId, approve, siteId);
      return { sent: await trySending({ siteId, version: null, send, store }) };
    }
    // can only be sent after the entry itself
    await store(siteId);
    return { sent: false };
  }

  async addEntryOnline(
    dataId: number,
    data: AddonModDataEditItem[],
    groupId?: number,
    siteId?: string,
  ): Promise<AddonModDataSaveResult> {
    const site = await CoreSites.getSite(siteId);
    const params = { databaseid: dataId, data, ...(groupId !== undefined && { groupid: groupId }) };
    return site.write('mod_data_add_entry', params, { membersExpected: { generalnotifications: 'object' } });
  }

  async editEntryOnline(
    entryId: number,
    data: AddonModDataEditItem[],
    siteId?: string,
  ): Promise<AddonModDataSaveResult> {
    const site = await CoreSites.getSite(siteId);
    return site.write('mod_data_update_entry', { entryid: entryId, data }, { membersExpected: { updated: 'boolean' } });
  }

  async deleteEntryOnline(entryId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('mod_data_delete_entry', { entryid: entryId }, { typeExpected: 'any' });
  }

  async approveEntryOnline(entryId: number, approve: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('mod_data_approve_entry', { entryid: entryId, approve }, { typeExpected: 'any' });
  }

  async logView(dataId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log(
      'mod_data_view_database',
      { databaseid: dataId },
      ADDON_MOD_DATA_COMPONENT,
      dataId,
      siteId,
    );
  }

  /** The reasons why the site would refuse the values, as far as the app can find out without asking the site. */
  checkFields(fields: AddonModDataFieldRecord[], contents: AddonModDataEditItem[]): AddonModDataFieldNotification[] {
    return fields.flatMap((field) => {
      const items = contents.filter(({ fieldid }) => fieldid === field.id);
      const notification = AddonModDataFieldsDelegate.getFieldsNotifications(field, items.length ? items : undefined);
      return notification ? [{ fieldname: field.name, notification }] : [];
    });
  }

  /**
   * Saves an entry. If there is an older version on the device, it is deleted when the site has accepted the new one,
   * or replaced if that can't be sent.
   */
  private async save(
    action: AddonModDataEntryAction,
    {
      dataId,
      entryId,
      courseId,
      siteId,
      fields,
      contents,
      forceOffline,
    }: {
      dataId: number;
      entryId: number;
      courseId: number;
      siteId: string;
      fields: AddonModDataFieldRecord[];
      contents: AddonModDataEditItem[];
      forceOffline: boolean;
    },
    {
      send,
      isAccepted,
      store,
    }: {
      send(): Promise<AddonModDataSaveResult>;
      isAccepted(result: AddonModDataSaveResult): boolean;
      store(place: string): Promise<AddonModDataSaveResult>;
    },
  ): Promise<AddonModDataSaveResult> {
    if (forceOffline || !CoreNetwork.isOnline()) {
      await AddonModDataFieldsDelegate.whenHandlersUpdated();
      const fieldnotifications = this.checkFields(fields, contents);
      return fieldnotifications.length ? { fieldnotifications } : store(siteId);
    }
    let stored: AddonModDataSaveResult = {};
    const result = await sendOrStore({
      siteId,
      // not needed here, as the synchronisation records which version it sends
      version: null,
      send,
      store: async (place, sent) => {
        stored = await store(place);
        if (sent) await AddonModDataOffline.markAsSent(dataId, entryId, action, place, sent.since);
      },
    });
    if (!result) return stored;
    if (isAccepted(result)) {
      await CoreUtils.ignoreErrors(AddonModDataOffline.deleteEntry(dataId, entryId, action, siteId));
      await CoreUtils.ignoreErrors(this.sendJudgement(dataId, entryId, result.newentryid || entryId, courseId, siteId));
    }
    return { ...result, sent: true };
  }

  /**
   * Sends a stored approval of the entry right away. The next synchronisation would delete it, as the entry has just
   * been changed on the site or has got a new id.
   */
  private async sendJudgement(
    dataId: number,
    entryId: number,
    newId: number,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const { APPROVE, DISAPPROVE } = AddonModDataEntryAction;
    const waiting = await AddonModDataOffline.getEntryActions(dataId, entryId, siteId);
    const action = waiting.map((row) => row.action).find((kind) => kind === APPROVE || kind === DISAPPROVE);
    if (!action) return;
    await AddonModDataOffline.deleteEntry(dataId, entryId, action, siteId);
    await this.approveEntry(dataId, newId, action === APPROVE, courseId, siteId);
  }

  /** Stores a deletion or an approval. */
  private async storeAction(
    dataId: number,
    entryId: number,
    action: AddonModDataEntryAction,
    courseId: number,
    siteId: string,
    sent?: Sent<null>,
  ): Promise<void> {
    await AddonModDataOffline.saveEntry(dataId, entryId, action, courseId, 0, [], undefined, siteId);
    if (sent) await AddonModDataOffline.markAsSent(dataId, entryId, action, siteId, sent.since);
  }

  /** If a new entry was sent without getting an answer, the site may have it. In this case, deletes it there. */
  private async deleteArrivedEntry(stored: AddonModDataOfflineAction, siteId: string): Promise<void> {
    const [{ findArrived }, { AddonModData }] = await Promise.all([
      import('../../classes/has-arrived'),
      import('../data'),
    ]);
    const database = await AddonModData.getDatabaseById(stored.courseid, stored.dataid, { siteId });
    const arrived = (await findArrived(database, [stored], siteId)).get(stored.entryid);
    if (arrived) await this.deleteEntryOnline(arrived.id, siteId);
  }
}
