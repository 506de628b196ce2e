import type { CoreFileEntry } from '@/core/services/file-helper';
import type { AddonModDataContents, AddonModDataEditItem, AddonModDataFieldRecord, AddonModDataFormValues } from '../../types';
import { AddonModDataFieldsDelegate } from '../data-fields-delegate';
import { uploadOrStoreFiles } from './files';

/**
 * Takes an entry out of its form, ready to be sent or kept. Sends its files, or keeps them on the device.
 *
 * @param fields Those of the form. Nothing is said of others.
 * @param dataId Nothing to leave the files alone.
 */
export async function getEditDataFromForm(
  inputData: AddonModDataFormValues | undefined, fields: AddonModDataFieldRecord[], dataId: number | undefined, entryId: number,
  contents: AddonModDataContents, offline = false, siteId?: string,
): Promise<AddonModDataEditItem[]> {
  if (!inputData) return [];
  await AddonModDataFieldsDelegate.whenHandlersUpdated();
  const items = fields.flatMap((field) => AddonModDataFieldsDelegate.getFieldEditData(field, inputData, contents[field.id]));
  return Promise.all(items.map(async ({ fieldid, subfield = '', value, files }) => {
    const sent = dataId && files ? await uploadOrStoreFiles(dataId, 0, entryId, fieldid, files, offline, siteId) : value;
    return { fieldid, subfield, value: sent || sent === 0 ? JSON.stringify(sent) : '' };
  }));
}

/** The files in a form, to delete copies that were made for it. */
export const getEditTmpFiles = (
  inputData: AddonModDataFormValues, fields: AddonModDataFieldRecord[], contents: AddonModDataContents,
): CoreFileEntry[] => fields.flatMap((field) => AddonModDataFieldsDelegate.getFieldEditFiles(field, inputData, contents[field.id]));

export const hasEditDataChanged = (
  inputData: AddonModDataFormValues, fields: AddonModDataFieldRecord[], contents: AddonModDataContents,
): boolean => fields.some((field) => AddonModDataFieldsDelegate.hasFieldDataChanged(field, inputData, contents[field.id]));
