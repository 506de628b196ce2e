import { beginSending } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreFile } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModDataEntryAction } from '../constants';
import { getFormFiles } from '../fields/file/stored-files';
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
  const files = form.shownFields.filter((field) => getFormFiles(field).length > 0);
  // without files, the entry is kept while it is sent by `AddonModData`
  if (!isOnline || !files.length) return sendOrStore(form, isOnline);
  const { database, id, isEditing, siteId } = form;
  const action = isEditing ? AddonModDataEntryAction.EDIT : AddonModDataEntryAction.ADD;
  try {
    return await CoreOutbox.keepWhile(
      siteId,
      (place) => keep(form, action, place),
      () => sendOrStore(form, isOnline),
    );
  } finally {
    // if nothing waits, nothing needs the copies of the files
    if (await CoreUtils.promiseFails(AddonModDataOffline.getEntry(database.id, id, action, siteId)))
      await CoreUtils.allPromisesIgnoringErrors(
        files.map(async (field) =>
          CoreFile.removeDir(await AddonModDataOffline.getEntryFieldFolder(database.id, id, field.id, siteId)),
        ),
      );
  }
}

/** Stores an entry with its files while it is sent. */
async function keep(form: AddonModDataFilledForm, action: AddonModDataEntryAction, place: string): Promise<void> {
  const { database, id, courseId, groupId, siteId } = form;
  const data = await readForm(form, true);
  await AddonModDataOffline.saveEntry(database.id, id, action, courseId, groupId, data, undefined, place);
  await AddonModDataOffline.markAsSent(database.id, id, action, place, (await beginSending(null, siteId)).since);
}

async function sendOrStore(
  form: AddonModDataFilledForm,
  isOnline: boolean,
): Promise<AddonModDataSaveResult & { isKept?: boolean }> {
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
