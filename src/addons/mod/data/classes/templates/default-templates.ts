/*
 * Builds markup that is itself a template: field values are left as `[[name]]` and everything else
 * as `##name##`, to be replaced later. Each field gives one row, the kind of template decides
 * which rows follow, and `table` wraps them. The list's header and footer stay empty, since each
 * entry brings its own complete table.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModDataTemplateName } from '../../constants';
import type { AddonModDataFieldRecord } from '../../types';

const SINGLE_CONTROLS = ['actionsmenu', 'edit', 'delete', 'approve', 'disapprove', 'export'];
const LIST_CONTROLS = ['actionsmenu', 'edit', 'more', 'delete', 'approve', 'disapprove', 'export'];

const LABEL = 'template-field cell c0';
const TOKEN = 'template-token cell c1 lastcol';

/** The template for databases in which the teacher has not written one: a table with a row for each field. */
export function getDefaultTemplate(name: AddonModDataTemplateName, fields: AddonModDataFieldRecord[]): string {
  const rows = fields.map((field) => {
    // The name is escaped in the token too: "A & B" becomes `[[A &amp; B]]`, so whatever replaces
    // tokens has to recognise that form.
    const fieldName = CoreTextUtils.escapeHTML(field.name);
    return row('', `${fieldName}: `, `[[${fieldName}]]`);
  });
  switch (name) {
    case AddonModDataTemplateName.LIST:
      return `##delcheck##<br>${table([...rows, controls(LIST_CONTROLS)])}<hr>`;
    case AddonModDataTemplateName.SINGLE:
      return table([...rows, controls(SINGLE_CONTROLS)]);
    case AddonModDataTemplateName.ADD:
      return table(rows);
    case AddonModDataTemplateName.SEARCH:
      return table([
        ...rows,
        row('searchcontrols', 'Author first name: ', '##firstname##'),
        row('searchcontrols lastrow', 'Author surname: ', '##lastname##'),
      ]);
    case AddonModDataTemplateName.LIST_HEADER:
    case AddonModDataTemplateName.LIST_FOOTER:
      return '';
  }
}

/**
 * Label and token go in as they are, so callers must escape them first.
 */
const row = (classes: string, label: string, token: string): string =>
  `<tr class="${classes}"><td class="${LABEL}" style="">${label}</td><td class="${TOKEN}" style="">${token}</td></tr>`;

const controls = (names: string[]): string =>
  `<tr class="lastrow"><td class="controls ${LABEL} lastcol" style="" colspan="2">${names.map((name) => `##${name}##`).join('  ')}</td></tr>`;

/**
 * `##approvalstatus##` stands in a class attribute, so its replacement must not contain elements.
 */
const table = (rows: string[]): string =>
  '<div class="defaulttemplate">' +
  `<table class="mod-data-default-template ##approvalstatus##"><tbody>${rows.join('')}</tbody></table></div>`;
