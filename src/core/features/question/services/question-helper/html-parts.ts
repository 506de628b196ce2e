import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreQuestionBehaviourButton, CoreQuestionHiddenInput, CoreQuestionRecord } from '../../types';

/** Fields of a question that hold HTML. */
export type QuestionHtmlField = 'html' | 'feedbackHtml' | 'infoHtml' | 'commentHtml';

/** Fields that no answer is read from: the flag, and what only sends the form. */
export function isAnswerControl(
  control: Element,
): control is HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement {
  if (!control.matches('input, select, textarea')) return false;
  const { name, type } = control as HTMLInputElement;
  return !name.endsWith('_:flagged') && type !== 'submit';
}

export function toBehaviourButton(element: Element): CoreQuestionBehaviourButton | undefined {
  if (!element.matches('input, button')) return undefined;
  const { id, name, value, disabled, innerHTML } = element as HTMLInputElement;
  return { id, name, value: element.matches('button') ? innerHTML : value, disabled };
}

export function toHiddenInput(element: HTMLInputElement | null): CoreQuestionHiddenInput | undefined {
  return element ? { name: element.name, value: element.value } : undefined;
}

/** Takes the first element that matches out of a field, and answers it. */
export function takeElement(
  question: CoreQuestionRecord,
  field: QuestionHtmlField,
  selector: string,
): HTMLElement | undefined {
  const container = CoreDomUtils.convertToElement(question[field] ?? '');
  const element = container.querySelector<HTMLElement>(selector);
  if (!element) return undefined;
  element.remove();
  question[field] = container.innerHTML;
  return element;
}

/** Moves the last element that matches and is not part of the question itself to a field of its own. */
export function moveLastElement(
  question: CoreQuestionRecord,
  selector: string,
  field: Exclude<QuestionHtmlField, 'html'>,
): void {
  const container = CoreDomUtils.convertToElement(question.html);
  const element = Array.from(container.querySelectorAll(selector))
    .reverse()
    .find((candidate) => !candidate.closest('.formulation'));
  if (!element) return;
  question[field] = element.innerHTML;
  element.remove();
  question.html = container.innerHTML;
}
