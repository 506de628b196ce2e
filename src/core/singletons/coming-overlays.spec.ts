import { Component } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { showWaysIn } from '@/core/features/course/pages/course-summary/enrolment';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ActionSheetController, ModalController, PopoverController } from '@/core/singletons';

@Component({ template: 'menu' })
class Menu {}

test.each([
  ['ion-popover', PopoverController, (event: Event) => CoreDomUtils.openPopover({ component: Menu, event })],
  ['ion-modal', ModalController, () => CoreDomUtils.openModal({ component: Menu })],
  ['ion-action-sheet', ActionSheetController, () => showWaysIn('core.courses.enrolme', [])],
])(
  'a button that is tapped twice opens one %s, which answers once',
  async (name, controller, open: (event: Event) => Promise<unknown>) => {
    const button = document.body.appendChild(document.createElement('button'));
    const use = vi.fn();
    button.addEventListener('click', (event) => void open(event).then(use));
    await userEvent.dblClick(button);
    await vi.waitFor(() => expect(document.querySelector(`${name}:not(.overlay-hidden)`)).not.toBeNull());
    await controller.dismiss();
    await vi.waitFor(() => expect(document.querySelector(name)).toBeNull());
    expect(use).toHaveBeenCalledOnce();
    button.remove();
  },
);
