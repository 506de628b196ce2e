/*
 * Turns the site's marks for right and wrong answers into those of the app. Classes are swapped by
 * name, and pictures or font icons become `ion-icon` elements. An icon directly followed by hidden
 * feedback is marked as tappable, and a later step attaches the listeners that open this feedback.
 * `treatCorrectnessIcons` therefore has to run before `treatCorrectnessIconsClicks`, which looks
 * only for the new elements.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreIcons } from '@/core/singletons/icons';

/** Names of the classes that the site marks answers with, and what the app calls them. */
const CORRECTNESS = { correct: 'core-question-answer-correct', incorrect: 'core-question-answer-incorrect' };
const FEEDBACK = {
  outcome: 'core-question-feedback-container core-question-feedback-padding',
  specificfeedback: 'core-question-feedback-container core-question-feedback-inline',
};

/** Where a feedback belongs, for what its text may hold. */
export interface CoreQuestionFeedbackContext {
  component?: string;
  componentId?: string | number;
  contextLevel?: string;
  contextInstanceId?: number;
  courseId?: number;
}

/**
 * Works on what is inside `element`, not on its own classes. Names are compared whole: `answer
 * correct` becomes `answer core-question-answer-correct`, while a name that merely contains
 * `correct` is kept.
 */
function replaceClasses(element: HTMLElement, classes: Record<string, string>): void {
  for (const [name, replacement] of Object.entries(classes)) {
    element.querySelectorAll(`.${name}`).forEach((found) => {
      const names = found.getAttribute('class')!.split(/\s+/);
      found.setAttribute('class', names.map((each) => (each === name ? replacement : each)).join(' '));
    });
  }
}

export const replaceCorrectnessClasses = (element: HTMLElement): void => replaceClasses(element, CORRECTNESS);
export const replaceFeedbackClasses = (element: HTMLElement): void => replaceClasses(element, FEEDBACK);

/** Puts the app's own icons in the place of the site's pictures for right and wrong. */
export function treatCorrectnessIcons(element: HTMLElement): void {
  for (const icon of element.querySelectorAll<HTMLElement>('img.icon, img.questioncorrectnessicon, i.icon')) {
    const isCorrect = readIcon(icon);
    // An icon that says neither right nor wrong is left as it is.
    if (isCorrect !== undefined) icon.replaceWith(createIcon(isCorrect, icon));
  }

  // Has to follow the loop above: a new icon takes over only the title of the old one, so a
  // `tappable` set earlier would be lost.
  for (const feedback of element.querySelectorAll('.feedbackspan.accesshide')) {
    const icon = feedback.previousElementSibling;
    // The icon must touch the feedback. Even a space between them makes `previousSibling` a text
    // node, and the pair is skipped.
    if (!icon || icon !== feedback.previousSibling || !icon.matches('.icon, .questioncorrectnessicon')) continue;
    icon.classList.add('questioncorrectnessicon');
    if (feedback.innerHTML) icon.setAttribute('tappable', '');
  }
}

function readIcon(icon: HTMLElement): boolean | undefined {
  if (icon.matches('img')) {
    const src = icon.getAttribute('src') ?? '';
    // Tested first, because `incorrect` also contains `correct` and would pass for a right answer
    // below.
    if (src.includes('incorrect')) return false;
    // Turns false into undefined, since false would mean a wrong answer and not an unknown
    // picture.
    return src.includes('correct') || undefined;
  }
  if (icon.classList.contains('fa-check')) return true;
  return icon.matches('.fa-xmark, .fa-remove') ? false : undefined;
}

function createIcon(isCorrect: boolean, old: HTMLElement): HTMLElement {
  const icon = old.ownerDocument.createElement('ion-icon');
  const name = isCorrect ? 'check' : 'xmark';
  const color = isCorrect ? 'success' : 'danger';
  icon.setAttribute('name', `fas-${name}`);
  icon.setAttribute('src', CoreIcons.getIconSrc('font-awesome', 'solid', name));
  icon.setAttribute('class', `core-correct-icon questioncorrectnessicon ion-color ion-color-${color}`);
  icon.setAttribute('color', color);
  // The picture's alternative text would vanish with it, so it serves as title when there is none.
  const title = old.title || old.getAttribute('alt') || '';
  if (title) {
    icon.title = title;
    icon.setAttribute('aria-label', title);
  }
  return icon;
}

/** Lets icons show the feedback that belongs to them. */
export function treatCorrectnessIconsClicks(element: HTMLElement, context: CoreQuestionFeedbackContext): void {
  for (const icon of element.querySelectorAll<HTMLElement>('ion-icon.questioncorrectnessicon')) {
    const parent = icon.parentElement!;
    const isPopover = parent.matches('button, a') && parent.dataset['toggle'] === 'popover';
    if (!isPopover && !icon.hasAttribute('tappable')) continue;

    const target = isPopover ? parent : icon;
    // A popover carries its text in the `content` data of the button or link; otherwise the text
    // is in the hidden span beside the icon.
    const feedback = isPopover
      ? parent.dataset['content']
      : parent.querySelector('.feedbackspan.accesshide')?.innerHTML;
    // Without text there is nothing to open, so the element gets no listener.
    if (feedback) showOnClick(target, feedback, context);
  }
}

function showOnClick(
  target: HTMLElement,
  feedback: string,
  { contextInstanceId, ...context }: CoreQuestionFeedbackContext,
): void {
  const show = (event: Event): void => {
    // Keeps a link from being followed and the space key from scrolling the page.
    event.preventDefault();
    event.stopPropagation();
    void CoreTextUtils.viewText(Translate.instant('core.question.feedback'), feedback, {
      ...context,
      instanceId: contextInstanceId,
      filter: true,
    });
  };
  target.dataset['disabledA11yClicks'] = 'true';
  target.addEventListener('click', show);
  // Buttons and links bring their own focus and keys. A bare icon needs the tab stop, role and key
  // listener below to be usable without a pointer.
  if (target.matches('button, a')) return;

  target.tabIndex = 0;
  target.setAttribute('role', 'button');
  target.addEventListener('keydown', (event) => {
    if (event.key === 'Enter' || event.key === ' ') show(event);
  });
}
