/*
 * Turns the HTML of answers in a report into data that the app can show with its own controls, and
 * builds the label of a retake. The answer functions parse the HTML into an element of their own,
 * take the field out where the rest is still to be shown, and return what remains as content.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import type { AddonModLessonAttemptOverview } from '../../types';

/** A button of a content page, in a report. */
export interface AddonModLessonContentAnswer {
  /**
   * Empty when the HTML has no button.
   */
  buttonText: string;
  /** HTML. */
  content: string;
}

/** An answer to a question, in a report. Contents are HTML. */
export type AddonModLessonReportAnswer =
  | { isCheckbox: true; checked: boolean; name: string; highlight: boolean; successBadge?: string; content: string }
  | { isText: true; value: string }
  | { isSelect: true; id: string; value: string; content: string };

export function getContentPageAnswerDataFromHtml(html: string): AddonModLessonContentAnswer {
  const element = CoreDomUtils.convertToElement(html);
  const button = element.querySelector<HTMLInputElement>('input[type="button"]');
  // Taken out before the content is read, so the button isn't shown twice. Its value can still be
  // read afterwards.
  button?.remove();
  return { buttonText: button?.value ?? '', content: element.innerHTML.trim() };
}

/** An answer that has no field stays as it is. */
export function getQuestionPageAnswerDataFromHtml(html: string): AddonModLessonReportAnswer | string {
  const element = CoreDomUtils.convertToElement(html);
  // Check boxes are looked for first, then text fields, then selects, and the first kind found
  // decides the result. A check box counts only if its name contains "answer".
  const checkbox = element.querySelector<HTMLInputElement>('input[type="checkbox"][name*="answer"]');
  if (checkbox) {
    const badge = element.querySelector('.badge.badge-success');
    const { checked, name } = checkbox;
    const highlight = !!element.querySelector('.highlight');
    // The text is kept before the badge is removed from the content; it is undefined when there is
    // no badge.
    const successBadge = badge?.textContent;
    checkbox.remove();
    badge?.remove();
    return { isCheckbox: true, checked, name, highlight, successBadge, content: element.innerHTML.trim() };
  }

  const input = element.querySelector<HTMLInputElement>('input[type="number"],input[type="text"]');
  // Only the value is kept here; HTML around the field is dropped.
  if (input) return { isText: true, value: input.value };

  const select = element.querySelector('select');
  if (!select) return html;
  const { id, value } = select;
  select.remove();
  return { isSelect: true, id, value, content: element.innerHTML.trim() };
}

/** @param includeDuration Whether to tell how long the user has taken. */
export function getRetakeLabel(
  { try: number, grade, end, timestart, timeend }: AddonModLessonAttemptOverview,
  includeDuration = false,
): string {
  // Compared with null and undefined, not by truth, because a grade of 0 is a grade too.
  const hasGrade = grade !== null && (grade as unknown) !== undefined;
  // A retake that has ended without a grade is over as well: its label has a date but no grade,
  // and doesn't say that it was not completed.
  const isOver = hasGrade || !!end;
  // Times are in seconds, while the date function is given milliseconds. From 0 to 90 the duration
  // is 90 seconds.
  const $a = {
    retake: number + 1,
    grade: isOver ? '' : Translate.instant('addon.mod_lesson.notcompleted'),
    timestart: isOver || timestart ? CoreTimeUtils.userDate(timestart * 1000) : '',
    duration: isOver && includeDuration ? CoreTime.formatTime(timeend - timestart) : '',
  };
  // Replaces the empty text set above; 66.66667 is shown as 66.67%.
  if (hasGrade) $a.grade = Translate.instant('core.percentagenumber', { $a: CoreTextUtils.roundToDecimals(grade, 2) });
  return Translate.instant(`addon.mod_lesson.retakelabel${includeDuration ? 'full' : 'short'}`, $a);
}
