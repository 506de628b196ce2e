/*
 * Extends the handling of files by an alternative text, which is sent as the subfield "alttext"
 * and kept in content1 of an entry. The file itself is left to the parent class. As the files of
 * an entry can include the small copy, the picture is found by its name in content before files
 * are compared.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { mustSupplyValue } from '../../classes/base-field-handler';
import { controlName } from '../../classes/control-name';
import type {
  AddonModDataEditItem,
  AddonModDataEntryContent,
  AddonModDataFieldEditData,
  AddonModDataFieldRecord,
  AddonModDataFormValues,
} from '../../types';
import { AddonModDataFieldFileHandlerService } from '../file/handler';
import { hasStoredFile, haveFilesChanged } from '../file/stored-files';
import { findFile } from './find-file';

/** A picture with an alternative text. The site adds a small copy of the picture. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldPictureHandlerService extends AddonModDataFieldFileHandlerService {
  override name = 'AddonModDataFieldPictureHandler';
  override type = 'picture';

  override async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/picture')).AddonModDataFieldPictureComponent;
  }

  override getFieldEditData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues = {},
  ): AddonModDataFieldEditData[] {
    // The file items of the parent come first, then the alternative text. Its value is undefined
    // if the form has no such control.
    return [
      ...super.getFieldEditData(field),
      { fieldid: field.id, subfield: 'alttext', value: inputData[controlName(field, 'alttext')] },
    ];
  }

  override hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData: AddonModDataEntryContent = {},
  ): boolean {
    const { content, content1, files = [] } = originalData;
    const picture = findFile(files, content);
    // A missing alternative text equals an empty one. If content names "cat.jpg", only this file
    // is compared, so the small copy beside it doesn't count as a change. If no file has that
    // name, all files are compared.
    return (
      (inputData[controlName(field, 'alttext')] || '') !== (content1 || '') ||
      haveFilesChanged(field, picture ? [picture] : files)
    );
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    // An alternative text alone doesn't fill a required field; there must be an item for the file
    // that holds a stored file.
    return field.required && !inputData.some((item) => item.subfield === 'file' && hasStoredFile(item))
      ? mustSupplyValue()
      : undefined;
  }

  override overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
    offlineFiles?: CoreFileEntry[],
  ): AddonModDataEntryContent {
    // The alternative text is set after the parent has applied the offline files. If it is missing
    // offline, it becomes empty and the original one isn't kept.
    return Object.assign(super.overrideData(originalContent, offlineContent, offlineFiles), {
      content1: offlineContent['alttext'] || '',
    });
  }
}

export const AddonModDataFieldPictureHandler = makeSingletonProxy(AddonModDataFieldPictureHandlerService);
