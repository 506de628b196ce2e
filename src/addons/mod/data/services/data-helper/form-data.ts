import type { CoreFileEntry } from '@/core/services/file-helper';
import type {
  AddonModDataContents,
  AddonModDataEditItem,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
} from '../../types';
import { AddonModDataFieldsDelegate } from '../data-fields-delegate';
import { uploadOrStoreFiles } from './files';

/**
 * Reads the values of an entry from its form. The files are sent to the site, or stored on the device.
 *
 * @param fields The fields that are in the form. All others stay unchanged.
 * @param dataId If it is missing, the files are neither sent nor stored.
 */
export async function getEditDataFromForm(
  inputData: AddonModDataFormValues | undefined,
  fields: AddonModDataFieldRecord[],
  dataId: number | undefined,
  entryId: number,
  contents: AddonModDataContents,
  offline = false,
  siteId?: string,
): Promise<AddonModDataEditItem[]> {
  if (!inputData) return [];
  await AddonModDataFieldsDelegate.whenHandlersUpdated();
  const items = fields.flatMap((field) =>
    AddonModDataFieldsDelegate.getFieldEditData(field, inputData, contents[field.id]),
  );
  return Promise.all(
    items.map(async ({ fieldid, subfield = '', value, files }) => {
      const sent =
        dataId && files ? await uploadOrStoreFiles(dataId, 0, entryId, fieldid, files, offline, siteId) : value;
      return { fieldid, subfield, value: sent || sent === 0 ? JSON.stringify(sent) : '' };
    }),
  );
}

/** The files in a form. The copies that were made for the form have to be deleted afterwards. */
export const getEditTmpFiles = (
  inputData: AddonModDataFormValues,
  fields: AddonModDataFieldRecord[],
  contents: AddonModDataContents,
): CoreFileEntry[] =>
  fields.flatMap((field) => AddonModDataFieldsDelegate.getFieldEditFiles(field, inputData, contents[field.id]));

export const hasEditDataChanged = (
  inputData: AddonModDataFormValues,
  fields: AddonModDataFieldRecord[],
  contents: AddonModDataContents,
): boolean =>
  fields.some((field) => AddonModDataFieldsDelegate.hasFieldDataChanged(field, inputData, contents[field.id]));
