/*
 * Reads the answer form in a page's HTML and rebuilds it as an Angular form with a description for
 * the template. `getQuestionFromPageData` adds the hidden fields, then picks by the page's `qtype`
 * the function that adds the answer fields and completes the question. The caller's form is
 * changed on the way, so values and description belong together. Before sending,
 * `prepareQuestionData` takes that same question to know which values to convert or drop.
 */
import { FormControl, type FormGroup } from '@angular/forms';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModLessonPageSubtypes as Subtypes } from '../../constants';
import type { AddonModLessonFormData, AddonModLessonGetPageDataWSResponse } from '../../types';

/** What the answer form of a page shows. Members beside the first two belong to one template each. */
export interface AddonModLessonPageQuestion {
  /** Empty when there is nothing to answer. */
  template: '' | 'shortanswer' | 'essay' | 'multichoice' | 'matching';
  /**
   * From the site's submit field if there is one, otherwise the app's own translated text.
   */
  submitLabel: string;
  /** "multichoice": whether several choices can be ticked. */
  multi?: boolean;
  options?: AddonModLessonChoiceOption[];
  /** Name of the control with the chosen value, when only one can be chosen. */
  controlName?: string;
  /** "shortanswer". */
  input?: { id: string; name: string; maxlength: number; type: 'text' };
  /** "essay": where to write. */
  textarea?: { id: string; name: string };
  /**
   * The same object that is in the form under the name of `textarea`, so a change to either is a
   * change to both.
   */
  control?: FormControl<string | null>;
  /** What was written before, as HTML, where it can't be changed any more. */
  useranswer?: string;
  /** "matching". */
  rows?: AddonModLessonMatchRow[];
}

export interface AddonModLessonChoiceOption {
  id: string;
  name: string;
  value: string;
  checked: boolean;
  disabled: boolean;
  /** HTML. */
  text: string;
}

/** Something to find the match for. */
export interface AddonModLessonMatchRow {
  /** HTML, as the labels. */
  text: string;
  id: string;
  name: string;
  options: { value: string; label: string; selected: boolean }[];
}

/**
 * Fits `answer[2]` but not `pageid`, so the other values of the form are never taken for check
 * boxes.
 */
const TICKED = /answer\[\d+\]/;

const all = <E extends Element = HTMLInputElement>(within: Element, selector: string): E[] =>
  Array.from(within.querySelectorAll<E>(selector));

/** Reads the form of a page. Its fields are added to the form, which has to be empty. */
export function getQuestionFromPageData(
  form: FormGroup,
  { page, pagecontent = '' }: AddonModLessonGetPageDataWSResponse,
): AddonModLessonPageQuestion {
  const element = CoreDomUtils.convertToElement(pagecontent);
  // Hidden fields are added first, whatever the template. Angular's `addControl` keeps a control
  // that already has the name, so an answer field with the same name would not replace it.
  for (const { name, value } of all(element, 'input[type="hidden"]')) form.addControl(name, new FormControl(value));

  const submitLabel =
    element.querySelector<HTMLInputElement>('input[type="submit"]')?.value ??
    Translate.instant('addon.mod_lesson.submit');
  const question: AddonModLessonPageQuestion = { template: '', submitLabel };
  const container = element.querySelector('.fcontainer');
  // Without a container the value is null and no case fits, so the question stays empty. That is
  // also why `container!` and `page!` hold in the cases.
  switch (container && page?.qtype) {
    case Subtypes.TRUE_FALSE:
    case Subtypes.MULTICHOICE:
      return getMultiChoiceQuestionData(form, question, container!);
    case Subtypes.NUMERICAL:
    case Subtypes.SHORT_ANSWER:
      return getInputQuestionData(form, question, container!, page!.qtype);
    case Subtypes.ESSAY:
      return getEssayQuestionData(form, question, container!);
    case Subtypes.MATCHING:
      return getMatchingQuestionData(form, question, container!);
    default:
      return question;
  }
}

/**
 * Radio buttons decide the kind: if there is one, a single choice is assumed and check boxes are
 * ignored. Check boxes get a control each, holding true or false, while radio buttons share one
 * that holds the chosen value.
 */
export function getMultiChoiceQuestionData(
  form: FormGroup,
  question: AddonModLessonPageQuestion,
  container: Element,
): AddonModLessonPageQuestion {
  const radios = all(container, 'input[type="radio"]');
  const multi = !radios.length;
  const inputs = multi ? all(container, 'input[type="checkbox"]') : radios;
  const options = inputs.map((input): AddonModLessonChoiceOption => {
    // `parentElement` has to be read before the field is removed, as it is null afterwards. The
    // parent's HTML is read after the removal, so `<label><input> Yes</label>` gives the text
    // "Yes" without the field.
    const { id, name, value, checked, disabled, parentElement } = input;
    if (multi) form.addControl(name, new FormControl({ value: checked, disabled }));
    else if (checked) form.addControl(name, new FormControl(value));
    input.remove();
    return { id, name, value, checked, disabled, text: parentElement?.innerHTML.trim() ?? '' };
  });
  if (multi || !options.length) return { ...question, template: 'multichoice', multi, options };

  const [{ name: controlName }] = options;
  // With nothing chosen, the loop has added no control, so an empty one is added under the name of
  // the first radio button.
  if (!options.some(({ checked }) => checked)) form.addControl(controlName, new FormControl(''));
  return { ...question, template: 'multichoice', multi, options, controlName };
}

/** @param type The `qtype` of the page. */
export function getInputQuestionData(
  form: FormGroup,
  question: AddonModLessonPageQuestion,
  container: Element,
  type: number,
): AddonModLessonPageQuestion {
  const input = container.querySelector<HTMLInputElement>('input[type="text"], input[type="number"]');
  // Without a field the form gets no control, and the missing `input` tells that there is nowhere
  // to write.
  if (!input) return { ...question, template: 'shortanswer' };

  // A read-only field becomes a disabled control, which Angular leaves out of `form.value` but not
  // out of `getRawValue()`. `maxLength` is -1 when the field sets no limit.
  const { id, name, maxLength: maxlength, readOnly: disabled } = input;
  // Numbers are formatted for display, so "2.50" becomes "2.5"; short answers stay as they are.
  const value = type === Subtypes.NUMERICAL ? CoreUtils.formatFloat(input.value) : input.value;
  form.addControl(name, new FormControl({ value, disabled }));
  return { ...question, template: 'shortanswer', input: { id, name, maxlength, type: 'text' } };
}

export function getEssayQuestionData(
  form: FormGroup,
  question: AddonModLessonPageQuestion,
  container: Element,
): AddonModLessonPageQuestion {
  const textarea = container.querySelector('textarea');
  // No textarea means that the essay can't be edited here. What was sent is shown instead, and the
  // form gets no control.
  if (!textarea)
    return { ...question, template: 'essay', useranswer: container.querySelector('.reviewessay')?.innerHTML };

  const { id, name } = textarea;
  const control = new FormControl('');
  // The fallback name is stored in the question as well, because `prepareQuestionData` finds the
  // text by it.
  const field = name || 'answer[text]';
  form.addControl(field, control);
  return { ...question, template: 'essay', textarea: { id, name: field }, control };
}

export function getMatchingQuestionData(
  form: FormGroup,
  question: AddonModLessonPageQuestion,
  container: Element,
): AddonModLessonPageQuestion {
  const rows = all(container, '.answeroption').flatMap((element): AddonModLessonMatchRow[] => {
    const label = element.querySelector('label');
    const select = element.querySelector('select');
    const options = all<HTMLOptionElement>(element, 'option');
    // A row without a label, a select or options can't be answered, so it gets neither a row nor a
    // control.
    if (!label || !select || !options.length) return [];

    const { id, name, disabled } = select;
    // In a select for one value the browser selects the first option when none is marked, so that
    // one's value is then used.
    form.addControl(name, new FormControl({ value: options.find(({ selected }) => selected)?.value ?? '', disabled }));
    return [
      {
        text: label.innerHTML.trim(),
        id,
        name,
        options: options.map(({ value, innerHTML, selected }) => ({ value, label: innerHTML.trim(), selected })),
      },
    ];
  });
  return { ...question, template: 'matching', rows };
}

/** Makes of the values of the form what the site wants. This changes them. */
export function prepareQuestionData(
  { template, textarea, multi }: AddonModLessonPageQuestion,
  data: AddonModLessonFormData,
): AddonModLessonFormData {
  // An essay that was only shown has no `textarea`, so there is no value to format.
  if (template === 'essay' && textarea)
    data[textarea.name] = CoreTextUtils.formatHtmlLines(String(data[textarea.name] ?? ''));
  // `Number` treats both kinds of value alike: true gives 1 and stays, false and "0" give 0 and
  // are deleted.
  if (template === 'multichoice' && multi) {
    // only ticked ones are sent
    for (const [name, value] of Object.entries(data)) if (TICKED.test(name) && !Number(value)) delete data[name];
  }
  return data;
}
