import { Injectable } from '@angular/core';
import { confirm, type Sent } from '@/core/classes/arrived';
import { sendOrStore, trySending } from '@/core/classes/send-or-store';
import { storeRows } from '@/core/classes/waiting-row';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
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
import { ADDON_MOD_DATA_ENTRIES_TABLE } from '../database';
import { updateStoredEntry } from './update-stored';

/** How much newer an approval is than the entry that was sent with it, in milliseconds. The clocks may differ a bit. */
const JUDGEMENT_DELAY = 5000;

/** Sends changes to the site. If that isn't possible, they are stored on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModDataWrites {
  /**
   * Adds an entry. If the site refuses it, the result contains the reasons.
   *
   * @param entryId Negative id of the entry on the device.
   * @param forceOffline Whether to store the entry on the device even if there is a connection.
   * @param isKept Whether the caller keeps the entry on the device. Then this rejects if the entry doesn't arrive, and the
   *   caller calls `sendJudgement` afterwards.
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
    isKept = false,
  ): Promise<AddonModDataSaveResult> {
    return this.save(
      AddonModDataEntryAction.ADD,
      { dataId, entryId, courseId, groupId, siteId, fields, contents, forceOffline, isKept },
      {
        send: () => this.addEntryOnline(dataId, contents, groupId, siteId, entryId),
        isAccepted: ({ newentryid }) => !!newentryid,
        stored: { newentryid: entryId, sent: false },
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
    isKept = false,
  ): Promise<AddonModDataSaveResult> {
    return this.save(
      AddonModDataEntryAction.EDIT,
      { dataId, entryId, courseId, groupId: 0, siteId, fields, contents, forceOffline, isKept },
      {
        send: () => this.editEntryOnline(entryId, contents, siteId),
        isAccepted: ({ updated }) => !!updated,
        stored: { updated: true, sent: false },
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
    // the entry only exists on the device
    if (stored && !stored.sentat) return AddonModDataOffline.deleteAllEntryActions(dataId, entryId, siteId);
    await sendOrStore({
      siteId,
      // a deletion has no content that could change
      version: null,
      // the entry itself may have arrived without an answer: the next sync finds it and deletes it there
      mustWait: !!stored || (await AddonModDataOffline.hasDoubts(dataId, siteId)),
      send: () => this.deleteEntryOnline(entryId, siteId, dataId),
      rows: (sent) =>
        AddonModDataOffline.toEntryRow({
          dataId,
          entryId,
          action: AddonModDataEntryAction.DELETE,
          courseId,
          siteId,
          sent,
        }),
      forget: () => AddonModDataOffline.deleteAllEntryActions(dataId, entryId, siteId),
    });
  }

  /**
   * Approves an entry or takes the approval back. Answers `undefined` if this only undoes the opposite change, which
   * was not sent yet.
   *
   * @param timemodified For an entry that was just sent: when the approval is to count as given, in milliseconds.
   */
  async approveEntry(
    dataId: number,
    entryId: number,
    approve: boolean,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
    timemodified?: number,
  ): Promise<{ sent: boolean } | undefined> {
    const [action, opposite] = approve
      ? [AddonModDataEntryAction.APPROVE, AddonModDataEntryAction.DISAPPROVE]
      : [AddonModDataEntryAction.DISAPPROVE, AddonModDataEntryAction.APPROVE];
    const before = await CoreUtils.ignoreErrors(AddonModDataOffline.getEntry(dataId, entryId, opposite, siteId));
    if (before) {
      await CoreUtils.ignoreErrors(AddonModDataOffline.deleteEntry(dataId, entryId, opposite, siteId));
      // if it was sent without getting an answer, the site may have received it, so the new change must be sent as well
      // and nobody knows whether the site approves a new entry by itself
      if (!before.sentat && entryId > 0) return undefined;
    }
    // the doubt about it stays until the site has got a newer change
    const doubt = before?.sentat ? { since: before.sentat, versions: [] } : undefined;
    const rows = (sent: Sent<null> | undefined = doubt) =>
      AddonModDataOffline.toEntryRow({ dataId, entryId, action, courseId, timemodified, siteId, sent });
    if (entryId > 0) {
      const send = (): Promise<void> => this.approveEntryOnline(entryId, approve, siteId, dataId);
      // an entry that was just sent is none of those that still wait
      const mustWait = !timemodified && (await AddonModDataOffline.hasDoubts(dataId, siteId));
      return { sent: await trySending({ siteId, version: null, mustWait, send, rows }) };
    }
    // can only be sent after the entry itself
    await storeRows([await rows()]);
    return { sent: false };
  }

  /** @param offlineId The id of the entry on the device, if it has one. */
  async addEntryOnline(
    dataId: number,
    data: AddonModDataEditItem[],
    groupId?: number,
    siteId?: string,
    offlineId?: number,
  ): Promise<AddonModDataSaveResult> {
    const site = await CoreSites.getSite(siteId);
    const params = { databaseid: dataId, data, ...(groupId !== undefined && { groupid: groupId }) };
    const answer = await site.write<AddonModDataSaveResult>('mod_data_add_entry', params, {
      membersExpected: { generalnotifications: 'object' },
    });
    const { newentryid: id } = answer;
    if (id) await confirm(ADDON_MOD_DATA_ENTRIES_TABLE, id, siteId, { dataid: dataId, entryid: offlineId });
    return answer;
  }

  async editEntryOnline(
    entryId: number,
    data: AddonModDataEditItem[],
    siteId?: string,
  ): Promise<AddonModDataSaveResult> {
    const site = await CoreSites.getSite(siteId);
    return site.write('mod_data_update_entry', { entryid: entryId, data }, { membersExpected: { updated: 'boolean' } });
  }

  async deleteEntryOnline(entryId: number, siteId?: string, dataId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('mod_data_delete_entry', { entryid: entryId }, { typeExpected: 'any' });
    if (dataId) await updateStoredEntry(dataId, entryId, undefined, siteId);
  }

  async approveEntryOnline(entryId: number, approve: boolean, siteId?: string, dataId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('mod_data_approve_entry', { entryid: entryId, approve }, { typeExpected: 'any' });
    if (dataId) await updateStoredEntry(dataId, entryId, { approved: approve }, siteId);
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
      groupId,
      siteId,
      fields,
      contents,
      forceOffline,
      isKept,
    }: {
      dataId: number;
      entryId: number;
      courseId: number;
      groupId: number | undefined;
      siteId: string;
      fields: AddonModDataFieldRecord[];
      contents: AddonModDataEditItem[];
      forceOffline: boolean;
      isKept: boolean;
    },
    {
      send,
      isAccepted,
      stored,
    }: {
      send(): Promise<AddonModDataSaveResult>;
      isAccepted(result: AddonModDataSaveResult): boolean;
      /** The result when the entry waits on the device. */
      stored: AddonModDataSaveResult;
    },
  ): Promise<AddonModDataSaveResult> {
    const toRow = (sent?: Sent<null>) =>
      AddonModDataOffline.toEntryRow({
        dataId,
        entryId,
        action,
        courseId,
        groupId,
        fields: contents,
        siteId,
        sent,
      });
    // The contents may name files that were just uploaded. Who keeps the entry himself still has the files.
    if (forceOffline || (!isKept && !CoreNetwork.isOnline())) {
      await AddonModDataFieldsDelegate.whenHandlersUpdated();
      const fieldnotifications = this.checkFields(fields, contents);
      if (fieldnotifications.length) return { fieldnotifications };
      await storeRows([await toRow()]);
      return stored;
    }
    const result = await sendOrStore({ siteId, version: null, isOnlineOnly: isKept, send, rows: toRow });
    if (!result) return stored;
    if (isAccepted(result)) {
      await CoreUtils.ignoreErrors(AddonModDataOffline.deleteEntry(dataId, entryId, action, siteId));
      // who keeps the entry stores it first, as the approval is put into the stored entry
      if (!isKept)
        await CoreUtils.ignoreErrors(
          this.sendJudgement(dataId, entryId, result.newentryid || entryId, courseId, siteId),
        );
    }
    return { ...result, sent: true };
  }

  /**
   * Sends a stored approval right after its entry. If it doesn't arrive, it waits under the id that the entry has on the
   * site, and as newer than the entry. Otherwise, the next synchronisation would delete it.
   */
  async sendJudgement(dataId: number, entryId: number, newId: number, courseId: number, siteId: string): Promise<void> {
    const { APPROVE, DISAPPROVE } = AddonModDataEntryAction;
    const waiting = await AddonModDataOffline.getEntryActions(dataId, entryId, siteId);
    const action = waiting.map((row) => row.action).find((kind) => kind === APPROVE || kind === DISAPPROVE);
    if (!action) return;
    await AddonModDataOffline.deleteEntry(dataId, entryId, action, siteId);
    const time = CoreSiteClock.now(await CoreSites.getSite(siteId)) + JUDGEMENT_DELAY;
    await this.approveEntry(dataId, newId, action === APPROVE, courseId, siteId, time);
  }
}
