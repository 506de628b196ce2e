import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreSitesProvider } from '@/core/services/sites';
import { showTemplate } from '@/testing/templates';
import type { CoreMessageData } from './types';

test.each([
  [{}, { id: 5 }, 'You:', true, 'Delete message'],
  [{ showUserData: true, pending: true }, { userid: 6, userfullname: 'Ada' }, 'Ada', false, 'Delete message'],
  [{ deleted: true }, { id: 6, fullname: 'Ada' }, 'Ada', false, 'Restore'],
  [{ delete: false }, { id: 6, fullname: 'Ada' }, 'Ada', false, undefined],
])('%j of %j', (message: CoreMessageData, user, name, isMine, button) => {
  vi.spyOn(TestBed.inject(CoreSitesProvider), 'getCurrentSiteUserId').mockReturnValue(5);
  class Page {
    message = message;
    user = user;
    changed = vi.fn();
    tapped = vi.fn();
  }
  const { nativeElement, componentInstance } = showTemplate(
    `
    <div (click)="tapped()">
      <core-message [message]="message" [user]="user" text="Hi" showDelete="true" (onDeleteMessage)="changed()" (onUndoDeleteMessage)="changed()">
      </core-message>
    </div>
  `,
    Page,
  );
  const element = (nativeElement as HTMLElement).querySelector('core-message')!;
  const deleteButton = element.querySelector('ion-button');
  expect(element.textContent).toContain(name);
  expect(element.classList.contains('is-mine')).toBe(isMine);
  expect(!!element.querySelector('[aria-label="Not sent yet"]')).toBe(!!message.pending);
  expect(deleteButton?.getAttribute('aria-label') ?? undefined).toBe(button);

  deleteButton?.click();
  expect([componentInstance.changed.mock.calls.length, componentInstance.tapped.mock.calls.length]).toEqual([
    button ? 1 : 0,
    0,
  ]);
});
