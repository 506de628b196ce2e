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
import { storeEdit } from './store-edit';

/** The form has nothing to send. */
class EmptyEntryError extends CoreError {}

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
 * already uploaded can't be used then, as the site deletes them after some time. `isKept` says that this happened
 * although there was a connection: the form then goes on without it.
 */
export async function saveEntry(
  form: AddonModDataFilledForm,
  offline: boolean,
): Promise<AddonModDataSaveResult & { isKept?: boolean }> {
  if (offline || !CoreNetwork.isOnline()) return save(form, await readForm(form, true), true);
  const { database, id, courseId, groupId, isEditing, fields, shownFields, siteId } = form;
  const action = isEditing ? AddonModDataEntryAction.EDIT : AddonModDataEntryAction.ADD;
  const sent = await beginSending(null, siteId);
  let stored: Promise<AddonModDataEditItem[]> | undefined;
  const readStored = () => (stored ??= readForm(form, true));
  try {
    return await CoreOutbox.keepWhile(
      siteId,
      async () => [
        await AddonModDataOffline.toEntryRow({
          dataId: database.id,
          entryId: id,
          action,
          courseId,
          groupId,
          fields: await readStored(),
          siteId,
          sent,
        }),
      ],
      async (wait) => {
        try {
          const result = await save(form, await readForm(form, false), false);
          const { updated, newentryid } = result;
          if (updated || newentryid) {
            const newIn = updated ? undefined : groupId;
            const newId = newentryid || id;
            await CoreUtils.ignoreErrors(storeEdit(database, newId, await readStored(), siteId, newIn));
            await CoreUtils.ignoreErrors(AddonModData.sendJudgement(database.id, id, newId, courseId, siteId));
          }
          return result;
        } catch (error) {
          if (CoreUtils.isWebServiceError(error) || error instanceof EmptyEntryError) throw error;
        }
        const fieldnotifications = AddonModData.checkFields(isEditing ? shownFields : fields, await readStored());
        if (fieldnotifications.length) return { fieldnotifications, isKept: true };
        await wait();
        return { ...(isEditing ? { updated: true } : { newentryid: id }), sent: false, isKept: true };
      },
    );
  } finally {
    await deleteUnusedFiles(form, action);
  }
}

const readForm = (
  { values, shownFields, database, id, contents, siteId }: AddonModDataFilledForm,
  offline: boolean,
): Promise<AddonModDataEditItem[]> =>
  AddonModDataHelper.getEditDataFromForm(values, shownFields, database.id, id, contents, offline, siteId);

async function save(
  form: AddonModDataFilledForm,
  data: AddonModDataEditItem[],
  offline: boolean,
): Promise<AddonModDataSaveResult> {
  const { database, id, courseId, groupId, isEditing, fields, shownFields, siteId } = form;
  if (!data.length) throw new EmptyEntryError(Translate.instant('addon.mod_data.emptyaddform'));
  return isEditing
    ? AddonModData.editEntry(database.id, id, courseId, data, shownFields, siteId, offline, !offline)
    : AddonModData.addEntry(database.id, id, courseId, data, groupId, fields, siteId, offline, !offline);
}

/** Deletes the copies of files if nothing waits that needs them. */
async function deleteUnusedFiles(
  { database, id, shownFields, siteId }: AddonModDataFilledForm,
  action: AddonModDataEntryAction,
): Promise<void> {
  const fields = shownFields.filter((field) => getFormFiles(field).length > 0);
  if (!fields.length || (await CoreUtils.promiseWorks(AddonModDataOffline.getEntry(database.id, id, action, siteId))))
    return;
  await CoreUtils.allPromisesIgnoringErrors(
    fields.map(async (field) =>
      CoreFile.removeDir(await AddonModDataOffline.getEntryFieldFolder(database.id, id, field.id, siteId)),
    ),
  );
}
