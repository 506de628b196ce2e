import { Injectable, type Type } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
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
import { AddonModDataFieldTextHandlerService } from '../text/handler';

/** A formatted text, which can contain files. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldTextareaHandlerService extends AddonModDataFieldTextHandlerService {
  override name = 'AddonModDataFieldTextareaHandler';
  override type = 'textarea';

  override async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/textarea')).AddonModDataFieldTextareaComponent;
  }

  override getFieldEditData(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): AddonModDataFieldEditData[] {
    const files = this.getFieldEditFiles(field, inputData, originalData);
    const { id: fieldid } = field;
    const text = CoreTextUtils.restorePluginfileUrls(
      String(inputData[controlName(field)] ?? ''),
      files as CoreWSExternalFile[],
    );
    return [
      { fieldid, value: CoreTextUtils.htmlIsBlank(text) ? '' : CoreTextUtils.formatHtmlLines(text) },
      { fieldid, subfield: 'content1', value: CoreTextFormat.FORMAT_HTML },
      { fieldid, subfield: 'itemid', files },
    ];
  }

  getFieldEditFiles(
    _field: AddonModDataFieldRecord,
    _inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): CoreFileEntry[] {
    return originalData?.files ?? [];
  }

  /**
   * Compares the texts with placeholders for the addresses of files. The form has the addresses themselves, but the
   * stored entry only the placeholders.
   */
  override hasFieldDataChanged(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): boolean {
    const files = originalData?.files as CoreWSExternalFile[] | undefined;
    const text = String(inputData[controlName(field)] ?? '');
    return (
      CoreTextUtils.restorePluginfileUrls(text, files) !==
      CoreTextUtils.restorePluginfileUrls(originalData?.content ?? '', files)
    );
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    const value = inputData.find(({ subfield }) => !subfield)?.value;
    const isBlank = !value || CoreTextUtils.htmlIsBlank(CoreTextUtils.parseJSON<string>(value, ''));
    return field.required && isBlank ? mustSupplyValue() : undefined;
  }

  override overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    const text = (offlineContent[''] as string) || '';
    const files = originalContent.files as CoreWSExternalFile[] | undefined;
    return Object.assign(originalContent, { content: CoreTextUtils.replacePluginfileUrls(text, files) });
  }
}

export const AddonModDataFieldTextareaHandler = makeSingletonProxy(AddonModDataFieldTextareaHandlerService);
