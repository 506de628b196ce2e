import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { getDefaultTemplate } from '../../classes/templates/default-templates';
import { writePlaceholder } from '../../classes/templates/placeholders';
import { replaceTokens } from '../../classes/templates/tokens';
import { AddonModDataEntryAction, AddonModDataRenderMode, AddonModDataTemplateName } from '../../constants';
import type {
  AddonModDataAccessInfo,
  AddonModDataActionFlags,
  AddonModDataDatabaseRecord,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataListPosition,
} from '../../types';

/** These templates are corrected together, as the first one may open a tag that the second one closes. */
const FRAME_PARTS = [AddonModDataTemplateName.LIST_HEADER, AddonModDataTemplateName.LIST_FOOTER];

/** The template that the teacher has written, or the default one. */
export function getTemplate(
  database: AddonModDataDatabaseRecord,
  templateName: AddonModDataTemplateName,
  fields: AddonModDataFieldRecord[],
): string {
  const template = database[templateName] || getDefaultTemplate(templateName, fields);
  return FRAME_PARTS.includes(templateName) ? template : CoreDomUtils.fixHtml(template);
}

/** Fills in a template for an entry. The result has to be shown with `addon-mod-data-template`. */
export function displayShowFields(
  template: string,
  fields: AddonModDataFieldRecord[],
  entry: AddonModDataEntryRecord,
  mode: AddonModDataRenderMode,
  actions: AddonModDataActionFlags,
  { offset, sortBy, sortDirection }: AddonModDataListPosition = {},
): string {
  const { id, dataid, approved, contents } = entry;
  const showAction = (action: AddonModDataEntryAction, isInTag: boolean): string => {
    if (action === AddonModDataEntryAction.MOREURL) {
      return CoreTextUtils.escapeHTML(
        `${CoreSites.getRequiredCurrentSite().getURL()}/mod/data/view.php?d=${dataid}&rid=${id}`,
      );
    }
    if (action === AddonModDataEntryAction.APPROVALSTATUS) {
      return Translate.instant(`addon.mod_data.${approved ? 'approved' : 'notapproved'}`);
    }
    return isInTag
      ? ''
      : writePlaceholder({ element: 'action', action, entry: id, mode, offset, sortBy, sortDirection });
  };
  return replaceTokens(template, fields, {
    field: (field) => writePlaceholder({ element: 'field', field: field.id, entry: id, mode }),
    fieldText: (field) => contents[field.id]?.content ?? '',
    other: (name, isInTag) => {
      if (!Object.hasOwn(actions, name)) return undefined;
      const action = name as AddonModDataEntryAction;
      return actions[action] ? showAction(action, isInTag) : '';
    },
  });
}

/** The actions and details that are available for an entry. */
export function getActions(
  { approval, comments }: AddonModDataDatabaseRecord,
  { canapprove }: AddonModDataAccessInfo,
  entry: AddonModDataEntryRecord,
  mode: AddonModDataRenderMode,
): AddonModDataActionFlags {
  const { canmanageentry: canManage, approved, deleted = false } = entry;
  const canJudge = !!approval && canapprove && !deleted;
  return {
    add: false,
    more: true,
    moreurl: true,
    user: true,
    userpicture: true,
    timeadded: true,
    timemodified: true,
    tags: true,
    edit: canManage && !deleted,
    // also possible for deleted entries, as deleting can be undone until it is sent
    delete: canManage,
    approve: canJudge && !approved,
    disapprove: canJudge && approved,
    approvalstatus: !!approval,
    comments: !!comments,
    actionsmenu: canManage || canJudge || mode === AddonModDataRenderMode.LIST,
    delcheck: false,
    export: false,
  };
}
