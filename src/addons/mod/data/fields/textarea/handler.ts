/*
 * Prepares formatted texts for the site and compares them with the stored ones. The form works
 * with real addresses of files, but the site gets placeholders, so a text is converted back when
 * it is sent and the other way round when offline data is applied. Both directions rely on the
 * files of the original entry. The format of an entry is kept, and a new entry is HTML.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreTextUtils } from '@/core/services/text-utils';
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
import { formatOf, isPlain } from './format';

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
    // Needed first, as the addresses in the text can only be matched with placeholders by means of
    // these files.
    const files = this.getFieldEditFiles(field, inputData, originalData);
    const { id: fieldid } = field;
    const text = CoreTextUtils.restorePluginfileUrls(
      String(inputData[controlName(field)] ?? ''),
      files as CoreWSExternalFile[],
    );
    // HTML without visible content is sent as an empty text, so that it doesn't pass for a value.
    const html = CoreTextUtils.htmlIsBlank(text) ? '' : CoreTextUtils.formatHtmlLines(text);
    // The text goes without a subfield, which is how getFieldsNotifications() finds it again.
    // Texts that aren't HTML skip the conversion of lines, as it would alter what was written.
    return [
      { fieldid, value: isPlain(originalData) ? text : html },
      { fieldid, subfield: 'content1', value: formatOf(originalData) },
      { fieldid, subfield: 'itemid', files },
    ];
  }

  getFieldEditFiles(
    _field: AddonModDataFieldRecord,
    _inputData: AddonModDataFormValues,
    originalData?: AddonModDataEntryContent,
  ): CoreFileEntry[] {
    // The files of the entry are handed back unchanged; a new entry has none.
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
    // browsers send line breaks in another way than fields have them
    const toComparable = (text: unknown): string =>
      CoreTextUtils.restorePluginfileUrls(String(text ?? ''), files).replaceAll('\r\n', '\n');
    // Both sides are converted, so it doesn't matter which of them has addresses. "a\r\nb" and
    // "a\nb" count as equal, and a missing text equals an empty one.
    return toComparable(inputData[controlName(field)]) !== toComparable(originalData?.content);
  }

  override getFieldsNotifications(
    field: AddonModDataFieldRecord,
    inputData: AddonModDataEditItem[] = [],
  ): string | undefined {
    // The items for the format and the files have a subfield and must not count as content.
    const value = inputData.find(({ subfield }) => !subfield)?.value;
    // The value is expected as JSON, so it is parsed before the test for blank HTML. If parsing
    // fails, the empty fallback makes the field count as blank.
    const isBlank = !value || CoreTextUtils.htmlIsBlank(CoreTextUtils.parseJSON<string>(value, ''));
    return field.required && isBlank ? mustSupplyValue() : undefined;
  }

  override overrideData(
    originalContent: AddonModDataEntryContent,
    offlineContent: Record<string, unknown>,
  ): AddonModDataEntryContent {
    const text = (offlineContent[''] as string) || '';
    const files = originalContent.files as CoreWSExternalFile[] | undefined;
    // Offline texts have placeholders, as getFieldEditData() creates them, so the addresses are
    // filled in here. The original object is changed, and its files and format stay.
    return Object.assign(originalContent, { content: CoreTextUtils.replacePluginfileUrls(text, files) });
  }
}

export const AddonModDataFieldTextareaHandler = makeSingletonProxy(AddonModDataFieldTextareaHandlerService);
