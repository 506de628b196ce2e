import { CoreError } from '@/core/classes/errors/error';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModData } from '../services/data';
import { AddonModDataHelper } from '../services/data-helper';
import { AddonModDataOffline } from '../services/data-offline';
import type {
  AddonModDataContents,
  AddonModDataDatabaseRecord,
  AddonModDataEditItem,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
  AddonModDataSaveResult,
} from '../types';

/** The content of the form for an entry. */
export interface AddonModDataFilledForm {
  database: AddonModDataDatabaseRecord;
  /** Negative if the site doesn't have the entry yet. */
  id: number;
  courseId: number;
  groupId: number;
  isEditing: boolean;
  /** The values of the entry before the user has changed them. */
  contents: AddonModDataContents;
  values: AddonModDataFormValues;
  fields: AddonModDataFieldRecord[];
  /** The fields that are in the form. */
  shownFields: AddonModDataFieldRecord[];
  siteId: string;
}

/**
 * Sends an entry with its files. If sending a part fails, the whole entry is stored on the device. Files that were
 * already uploaded can't be used then, as the site deletes them after some time. `isKept` says whether the entry was
 * stored although there was a connection.
 */
export async function saveEntry(
  form: AddonModDataFilledForm,
  offline: boolean,
): Promise<AddonModDataSaveResult & { isKept?: boolean }> {
  const isOnline = !offline && CoreNetwork.isOnline();
  let wasSent = false;
  if (isOnline) {
    const data = await readForm(form, false).catch((error: unknown) => {
      if (CoreUtils.isWebServiceError(error)) throw error;
      return undefined;
    });
    const result = data && (await send(form, data, false));
    if (result && result.sent !== false) return result;
    wasSent = !!result;
  }
  const kept = await send(form, await readForm(form, true), true);
  if (wasSent && kept.newentryid) await AddonModDataOffline.noteSent(form.database.id, form.id, form.siteId);
  return { ...kept, isKept: isOnline };
}

const readForm = (
  { values, shownFields, database, id, contents, siteId }: AddonModDataFilledForm,
  offline: boolean,
): Promise<AddonModDataEditItem[]> =>
  AddonModDataHelper.getEditDataFromForm(values, shownFields, database.id, id, contents, offline, siteId);

async function send(
  form: AddonModDataFilledForm,
  data: AddonModDataEditItem[],
  offline: boolean,
): Promise<AddonModDataSaveResult> {
  const { database, id, courseId, groupId, isEditing, fields, shownFields, siteId } = form;
  if (!data.length) throw new CoreError(Translate.instant('addon.mod_data.emptyaddform'));
  return isEditing
    ? AddonModData.editEntry(database.id, id, courseId, data, shownFields, siteId, offline)
    : AddonModData.addEntry(database.id, id, courseId, data, groupId, fields, siteId, offline);
}
