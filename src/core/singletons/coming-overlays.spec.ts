/*
 * Checks that impatient double taps count once. The first test double-clicks a real button and
 * lets the app open real overlays, so the click listener that the imported module adds to the
 * document is at work. The second calls the decision function directly with made-up taps and
 * times.
 */
import { Component } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { showWaysIn } from '@/core/features/course/pages/course-summary/enrolment';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { ActionSheetController, ModalController, PopoverController } from '@/core/singletons';
import { isRepeated } from './coming-overlays';

@Component({ template: 'menu' })
class Menu {}

test.each([
  ['ion-popover', PopoverController, (event: Event) => CoreDomUtils.openPopover({ component: Menu, event })],
  ['ion-modal', ModalController, () => CoreDomUtils.openModal({ component: Menu })],
  ['ion-action-sheet', ActionSheetController, () => showWaysIn('core.courses.enrolme', [])],
  ['ion-action-sheet', ActionSheetController, () => CoreFileUploaderHelper.selectFile().catch(() => undefined)],
])(
  'a button that is tapped twice opens one %s, which answers once',
  async (name, controller, open: (event: Event) => Promise<unknown>) => {
    const button = document.body.appendChild(document.createElement('button'));
    const use = vi.fn();
    // Counts the answers that reach the caller, so a second call that also resolved would show up.
    button.addEventListener('click', (event) => void open(event).then(use));
    await userEvent.dblClick(button);
    await vi.waitFor(() => expect(document.querySelector(`${name}:not(.overlay-hidden)`)).not.toBeNull());
    await controller.dismiss();
    await vi.waitFor(() => expect(document.querySelector(name)).toBeNull());
    // Leaves time for the promise's callback to run after the overlay has gone.
    await CoreUtils.nextTick();
    expect(use).toHaveBeenCalledOnce();
    button.remove();
  },
);

// A tap is a repeat before the later of 350 ms after the first tap and 200 ms after the change,
// and within 24 pixels. With a change at 800 the limit is 1000, so 900 repeats and 1100 doesn't.
test.each([
  ['at once', 300, 3, 20, true],
  ['when it was seen', 400, 3, 20, false],
  ['elsewhere', 300, 90, 20, false],
  ['as it comes, on a slow phone', 900, 3, 800, true],
  ['when it was seen, on a slow phone', 1100, 3, 800, false],
])('whether a tap on what the last one has opened is meant: %s', (_, time, x, opened, isSame) => {
  const [button, dialog] = [document.createElement('button'), document.createElement('ion-alert')];
  const first = { target: button, overlay: null, time: 0, x: 0, y: 0 };
  const second = { target: dialog, overlay: dialog, time, x, y: 3 };
  expect(isRepeated(second, first, opened)).toBe(isSame);
  // The roles are swapped and all times are shifted back by the same amount, so the gaps, and thus
  // the result, stay equal.
  expect(isRepeated(first, { ...second, time: -time }, opened - time)).toBe(isSame); // on what a closed one has covered
  // the next tap on something in the same dialog, such as one of its switches
  expect(isRepeated(second, { ...first, overlay: dialog }, opened)).toBe(false);
});
