/*
 * Fills the entry template once per entry, in the given order, and puts the joined result between
 * the list's header and footer, which are repaired as one piece beforehand.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { AddonModDataRenderMode, AddonModDataTemplateName } from '../constants';
import { AddonModDataHelper } from '../services/data-helper';
import type {
  AddonModDataAccessInfo,
  AddonModDataDatabaseRecord,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataListPosition,
} from '../types';

const ENTRIES_PLACE = '<!-- CORE-DATABASE-CONTENT-GOES-HERE -->';

/**
 * Fills in the templates for a list of entries.
 *
 * @param getPosition Answers the position of an entry in the whole list.
 */
export function renderList(
  database: AddonModDataDatabaseRecord,
  fields: AddonModDataFieldRecord[],
  access: AddonModDataAccessInfo,
  entries: AddonModDataEntryRecord[],
  getPosition: (entryId: number) => AddonModDataListPosition,
): string {
  const [header, template, footer] = [
    AddonModDataTemplateName.LIST_HEADER,
    AddonModDataTemplateName.LIST,
    AddonModDataTemplateName.LIST_FOOTER,
  ].map((name) => AddonModDataHelper.getTemplate(database, name, fields));
  // Without entries this is empty, and only header and footer remain.
  const rendered = entries
    .map((entry) => {
      const actions = AddonModDataHelper.getActions(database, access, entry, AddonModDataRenderMode.LIST);
      return AddonModDataHelper.displayShowFields(
        template,
        fields,
        entry,
        AddonModDataRenderMode.LIST,
        actions,
        getPosition(entry.id),
      );
    })
    .join('');
  // The header may open a table that the footer closes, so they are fixed together. A function
  // supplies the entries, as `$&` in a replacement string would be read as a pattern and put the
  // marker into an entry's text.
  return CoreDomUtils.fixHtml(header + ENTRIES_PLACE + footer).replace(ENTRIES_PLACE, () => rendered);
}
