import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import {
  cutArrangement,
  getChoiceSubtype,
  getChoiceText,
  LINE_SEP,
  MULTICHOICE_HIDENOSELECT,
  MULTICHOICERATED_VALUE_SEP,
} from '../services/feedback/choices';
import type { AddonModFeedbackItem } from '../types';

const DEFAULT_LENGTH = 255;
/** The app sends this in place of a time, and the site replaces it by the time at which it gets the response. */
export const CURRENT_TIME = '__CURRENT__TIMESTAMP__';
/** Type of an item of information that shows the time of the response. */
const INFO_TIME = 1;
const INFO_COURSE = 2;
const INFO_CATEGORY = 3;

export interface AddonModFeedbackChoice {
  /** Number of the option, beginning with 1. 0 for no answer. */
  value: number;
  /** HTML. */
  label: string;
  checked?: boolean;
}

/** An item as the form shows it. Which members are set besides the value depends on `templateName`. */
export interface AddonModFeedbackFormItem extends AddonModFeedbackItem {
  /**
   * "label", "numeric", "textfield", "textarea", "multichoice-r", "multichoice-c", "multichoice-d" or "captcha". Page
   * breaks have none.
   */
  templateName?: string;
  value?: string | number;
  /** Whether the question is shown above a field for text. */
  hasTextInput?: boolean;
  /** The text after the question. */
  postfix?: string;
  rangefrom?: number | '';
  rangeto?: number | '';
  /** How many characters a text can have. */
  length?: number;
  subtype?: string;
  choices?: AddonModFeedbackChoice[];
  captcha?: { recaptchapublickey: string };
  /** Whether the number is outside the allowed range. */
  hasError?: boolean;
  /** Whether a required answer is missing. */
  isEmpty?: boolean;
}

type Builder = (item: AddonModFeedbackFormItem) => AddonModFeedbackFormItem | undefined;

export const getItemFormLabel = (item: AddonModFeedbackFormItem): AddonModFeedbackFormItem =>
  Object.assign(item, {
    templateName: 'label',
    value: '',
    hasTextInput: false,
    name: '',
    presentation: CoreTextUtils.replacePluginfileUrls(item.presentation, item.itemfiles ?? []),
  });

export function getItemFormInfo(item: AddonModFeedbackFormItem): AddonModFeedbackFormItem | undefined {
  const kind = parseInt(item.presentation, 10);
  const form = { templateName: 'label', hasTextInput: false };
  if (kind === INFO_TIME) {
    const time = Number(item.rawValue);
    return Object.assign(item, form, {
      value: CURRENT_TIME,
      presentation: CoreTimeUtils.userDate(time ? time * 1000 : Date.now()),
    });
  }
  if (kind !== INFO_COURSE && kind !== INFO_CATEGORY) return undefined;
  return Object.assign(item, form, { value: item.rawValue ?? item.otherdata, presentation: item.otherdata ?? '' });
}

export function getItemFormNumeric(item: AddonModFeedbackFormItem): AddonModFeedbackFormItem {
  const [rangefrom, rangeto] = [0, 1].map((part) => {
    const bound = parseInt(item.presentation.split(LINE_SEP)[part], 10);
    return Number.isNaN(bound) ? '' : bound;
  });
  return Object.assign(item, {
    templateName: 'numeric',
    hasTextInput: true,
    rangefrom,
    rangeto,
    postfix: getNumericBoundariesForDisplay(rangefrom, rangeto),
    value: item.rawValue === undefined || item.rawValue === '' ? '' : Number(item.rawValue),
  });
}

export const getItemFormTextfield = (item: AddonModFeedbackFormItem): AddonModFeedbackFormItem =>
  Object.assign(item, {
    templateName: 'textfield',
    hasTextInput: true,
    length: Number(item.presentation.split(LINE_SEP)[1]) || DEFAULT_LENGTH,
    value: item.rawValue ?? '',
  });

export const getItemFormTextarea = (item: AddonModFeedbackFormItem): AddonModFeedbackFormItem =>
  Object.assign(item, {
    templateName: 'textarea',
    hasTextInput: true,
    value: item.rawValue ?? '',
  });

export function getItemFormMultichoice(item: AddonModFeedbackFormItem): AddonModFeedbackFormItem {
  const subtype = getChoiceSubtype(item);
  const text = getChoiceText(item);
  const presentation = subtype === 'd' ? text : cutArrangement(text);
  const choices = presentation.split(LINE_SEP).map((line, index): AddonModFeedbackChoice => {
    const [value, label] = line.split(MULTICHOICERATED_VALUE_SEP);
    return { value: index + 1, label: label === undefined ? line : `(${value}) ${label}` };
  });
  const form = Object.assign(item, {
    templateName: `multichoice-${subtype}`,
    hasTextInput: false,
    subtype,
    presentation,
    choices,
  });

  if (subtype === 'c') {
    const selected = item.rawValue === undefined ? [] : String(item.rawValue).split(LINE_SEP);
    choices.forEach((choice) => (choice.checked = selected.includes(String(choice.value))));
    return Object.assign(form, { value: '' });
  }
  const hasNoAnswer = subtype === 'd' || (subtype === 'r' && !item.options.includes(MULTICHOICE_HIDENOSELECT));
  if (hasNoAnswer)
    choices.unshift({ value: 0, label: subtype === 'd' ? '' : Translate.instant('addon.mod_feedback.not_selected') });
  return Object.assign(form, { value: item.rawValue === undefined ? (hasNoAnswer ? 0 : '') : Number(item.rawValue) });
}

export function getItemFormCaptcha(item: AddonModFeedbackFormItem): AddonModFeedbackFormItem {
  const data = CoreTextUtils.parseJSON<unknown>(item.otherdata ?? '', []);
  const key: unknown = Array.isArray(data) ? data[3] : undefined;
  return Object.assign(item, {
    templateName: 'captcha',
    value: '',
    hasTextInput: false,
    captcha: typeof key === 'string' ? { recaptchapublickey: key } : undefined,
  });
}

/**
 * The allowed range of a number, such as " (1 - 10)". An empty text means no limit, while 0 is a limit like any other.
 */
export function getNumericBoundariesForDisplay(from: number | '', to: number | ''): string {
  const [lower, upper] = [from, to].map((bound) => CoreUtils.formatFloat(bound));
  if (lower && upper) return ` (${lower} - ${upper})`;
  if (upper) return ` (${Translate.instant('addon.mod_feedback.maximal')}: ${upper})`;
  return lower ? ` (${Translate.instant('addon.mod_feedback.minimal')}: ${lower})` : '';
}

const BUILDERS: Record<string, Builder | undefined> = {
  label: getItemFormLabel,
  info: getItemFormInfo,
  numeric: getItemFormNumeric,
  textfield: getItemFormTextfield,
  textarea: getItemFormTextarea,
  multichoice: getItemFormMultichoice,
  multichoicerated: getItemFormMultichoice,
  captcha: getItemFormCaptcha,
};

/**
 * Prepares an item for the form. Answers nothing for items that the form doesn't show.
 *
 * @param preview Whether all pages are shown together, with the breaks between them.
 */
export function getItemForm(item: AddonModFeedbackItem, preview = false): AddonModFeedbackFormItem | undefined {
  if (item.typ === 'pagebreak') return preview ? item : undefined;
  return BUILDERS[item.typ]?.(item);
}
