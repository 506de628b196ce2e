import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreForms } from '@/core/singletons/forms';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '../../types';
import { CoreQuestion } from '../question';
import { isAnswerControl } from './html-parts';

/** What a form holds, by the full names of its fields. */
export function getAnswersFromForm(form?: HTMLFormElement | null): CoreQuestionAnswerMap {
  const answers: CoreQuestionAnswerMap = {};
  for (const control of form?.elements ?? []) {
    if (!isAnswerControl(control) || CoreForms.isStandIn(control)) continue;
    const { name, type } = control;
    if (!name || name.endsWith('_:flagged')) continue;

    const { checked, value } = control as HTMLInputElement;
    if (type === 'checkbox') answers[name] = checked;
    else if (type !== 'radio' || checked) answers[name] = value;
  }
  return answers;
}

/** Names of the fields in a question's HTML, without prefix. */
export function getAllInputNamesFromHtml(html: string): Record<string, boolean> {
  return Object.fromEntries(
    controlsIn(CoreDomUtils.convertToElement(html)).map(({ name }) => [CoreQuestion.removeQuestionPrefix(name), true]),
  );
}

/** Puts the answers on the device in the place of those that the site has put into the HTML. */
export function loadLocalAnswersInHtml(question: CoreQuestionRecord): void {
  const { localAnswers } = question;
  if (!localAnswers || !Object.keys(localAnswers).length) return;

  const container = CoreDomUtils.convertToElement(question.html);
  for (const control of controlsIn(container)) {
    const name = CoreQuestion.removeQuestionPrefix(control.name);
    if (Object.hasOwn(localAnswers, name)) setValue(control, String(localAnswers[name] ?? ''));
    else if (control.type === 'radio') control.removeAttribute('checked');
  }
  question.html = container.innerHTML;
}

const controlsIn = (container: HTMLElement): (HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement)[] =>
  Array.from(container.querySelectorAll('input, select, textarea'))
    .filter(isAnswerControl)
    .filter(({ name }) => name);

function setValue(control: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement, value: string): void {
  if (control.matches('textarea')) {
    // set as text, so that HTML in an answer does not become a part of this page
    control.textContent = value.startsWith('\n') ? `\n${value}` : value;
  } else if (control.matches('select')) {
    const options = Array.from((control as HTMLSelectElement).options);
    const chosen = options.find((option) => option.value === value);
    if (chosen) options.forEach((option) => option.toggleAttribute('selected', option === chosen));
  } else if (control.type === 'radio') {
    control.toggleAttribute('checked', control.value === value);
  } else if (control.type === 'checkbox') {
    control.toggleAttribute('checked', CoreUtils.isTrueOrOne(value));
  } else {
    control.setAttribute('value', value);
  }
}
