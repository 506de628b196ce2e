/*
 * Reads the text field of a short answer into question.input, together with the class, icon and
 * colour that show its correctness. If the field stands inside the question text, that text is
 * stored too, after the helpers have worked on its markup.
 */
import { CoreQuestionHelper } from '../../services/question-helper';
import { CoreIonicColor } from '@/core/singletons/colors';
import type { CoreQuestionRecord, CoreQuestionTextInputModel } from '../../types';
import { required } from './parse-error';

type Look = Pick<CoreQuestionTextInputModel, 'correctClass' | 'correctIcon' | 'correctIconColor'>;

/**
 * The keys are class names looked for on the input. They are compared as whole names, so
 * 'incorrect' doesn't also match 'correct'; if several are present, the first key in this order
 * wins.
 */
const LOOKS: Record<string, Look> = {
  incorrect: {
    correctClass: 'core-question-incorrect',
    correctIcon: 'fas-xmark',
    correctIconColor: CoreIonicColor.DANGER,
  },
  correct: {
    correctClass: 'core-question-correct',
    correctIcon: 'fas-check',
    correctIconColor: CoreIonicColor.SUCCESS,
  },
  partiallycorrect: {
    correctClass: 'core-question-partiallycorrect',
    correctIcon: 'fas-square-check',
    correctIconColor: CoreIonicColor.WARNING,
  },
};
const NO_LOOK: Look = { correctClass: '', correctIcon: '', correctIconColor: '' };

/** Reads the field for a short answer. Inside the text it stays where it is. */
export function readTextInput(question: CoreQuestionRecord, element: HTMLElement): void {
  const input = required(
    element.querySelector<HTMLInputElement>('input[type="text"][name*=answer]'),
    "Aborting because couldn't find input.",
  );
  const { id, name, value, readOnly, classList } = input;
  const text = input.closest<HTMLElement>('.qtext');
  const look = Object.keys(LOOKS).find((className) => classList.contains(className));
  // The look is worked out before the helpers below get to the markup, because it depends on the
  // classes that the input came with.
  question.input = { id, name, value, readOnly, isInline: !!text, ...(look ? LOOKS[look] : NO_LOOK) };
  if (!text) return;

  CoreQuestionHelper.replaceCorrectnessClasses(text);
  CoreQuestionHelper.treatCorrectnessIcons(text);
  question.text = text.innerHTML;
}
