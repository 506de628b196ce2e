/*
 * Turns the ADD template into HTML in one pass, in which each field's token becomes an edit
 * placeholder and the same callback notes the field, so `shown` is complete only after the
 * replacement.
 */
import { CoreTag } from '@/core/features/tag/services/tag';
import { Translate } from '@/core/singletons';
import { AddonModDataRenderMode, AddonModDataTemplateName } from '../constants';
import { AddonModDataHelper } from '../services/data-helper';
import type { AddonModDataDatabaseRecord, AddonModDataFieldRecord } from '../types';
import { writePlaceholder } from './templates/placeholders';
import { replaceTokens } from './templates/tokens';

/** Fills in the template of the form for entries. Also answers which fields are in it, as only these may be changed. */
export function renderForm(
  database: AddonModDataDatabaseRecord,
  fields: AddonModDataFieldRecord[],
): { html: string; shown: AddonModDataFieldRecord[] } {
  const shown = new Set<AddonModDataFieldRecord>();
  const template = AddonModDataHelper.getTemplate(database, AddonModDataTemplateName.ADD, fields);
  const tagsNote = (): string =>
    CoreTag.areTagsAvailableInSite()
      ? `<p class="addon-data-note">${Translate.instant('addon.mod_data.edittagsnotsupported')}</p>`
      : '';
  const html = replaceTokens(template, fields, {
    field: (field) => {
      shown.add(field);
      return writePlaceholder({ element: 'field', field: field.id, mode: AddonModDataRenderMode.EDIT });
    },
    // An id alone doesn't count as showing the field.
    fieldId: ({ id }) => `field_${id}`,
    other: (name, isInTag) => {
      if (name !== 'tags') return undefined;
      // A paragraph would break the markup inside a tag, so the token vanishes there.
      return isInTag ? '' : tagsNote();
    },
  });
  // Keeps the order of `fields`: if they are 3, 5, 8 and the template names 8, 3, 8, this gives 3,
  // 8.
  return { html, shown: fields.filter((field) => shown.has(field)) };
}
