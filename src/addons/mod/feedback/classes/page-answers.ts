import type { AddonModFeedbackResponses } from '../types';
import type { AddonModFeedbackFormItem } from './item-form';

/** The answers of a page as the site takes them. Also marks the items whose answer is missing or out of range. */
export function getPageItemsResponses(items: AddonModFeedbackFormItem[]): AddonModFeedbackResponses {
  const responses: AddonModFeedbackResponses = {};
  for (const item of items) {
    const { typ, id, required, hasvalue } = item;
    const name = `${typ}_${id}`;
    item.hasError = false;
    if (typ === 'captcha') {
      const answer = item.value || '';
      Object.assign(responses, { [name]: 1, 'g-recaptcha-response': answer, recaptcha_element: 'dummyvalue' });
      item.isEmpty = !!required && !answer;
    } else if (hasvalue) {
      const isAnswered =
        typ === 'multichoice' && item.subtype === 'c'
          ? addChecked(item, name, responses)
          : addValue(item, name, responses);
      item.isEmpty = !!required && !isAnswered;
    }
  }
  return responses;
}

/** Puts answers into the form again that `getPageItemsResponses` has made of it. Captchas can't be used twice. */
export function setPageItemsResponses(items: AddonModFeedbackFormItem[], responses: AddonModFeedbackResponses): void {
  for (const item of items) {
    const name = `${item.typ}_${item.id}`;
    if (item.subtype === 'c')
      item.choices?.forEach((choice, index) => (choice.checked = !!responses[`${name}[${index + 1}]`]));
    else if (item.hasvalue && item.typ !== 'captcha') item.value = responses[name] ?? responses[`${name}[0]`];
  }
}

/** Adds a field for each choice of a question that takes several answers. Answers whether any of them is checked. */
function addChecked(
  { choices = [] }: AddonModFeedbackFormItem,
  name: string,
  responses: AddonModFeedbackResponses,
): boolean {
  responses[`${name}[0]`] = 0;
  choices.forEach(({ value, checked }, index) => (responses[`${name}[${index + 1}]`] = checked ? value : 0));
  return choices.some(({ checked }) => checked);
}

function addValue(item: AddonModFeedbackFormItem, name: string, responses: AddonModFeedbackResponses): boolean {
  const { typ, subtype, value, rangefrom = '', rangeto = '' } = item;
  const isChoice = typ.startsWith('multichoice');
  const isGiven = value !== undefined && value !== null && value !== '';
  const answer = isGiven ? value : isChoice ? 0 : '';
  responses[typ === 'multichoice' && subtype !== 'r' ? `${name}[0]` : name] = answer;

  if (typ === 'numeric' && isGiven) {
    item.hasError = (rangefrom !== '' && Number(answer) < rangefrom) || (rangeto !== '' && Number(answer) > rangeto);
  }
  return isGiven && (!isChoice || answer !== 0);
}
