/*
 * Checks on a drawn row that the label of its inner button follows the inputs.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
// without it, the template would not know its elements
import '../../messages-lazy.module';
import { AddonMessagesRowComponent } from './row';

test('a row tells screen readers of unread messages, as the badge does for others', async () => {
  const fixture = TestBed.createComponent(AddonMessagesRowComponent);
  fixture.componentRef.setInput('name', 'Ada');
  fixture.autoDetectChanges();
  const row = (fixture.nativeElement as HTMLElement).querySelector('ion-item')!;
  // The button is inside the shadow root of the Ionic item, which is filled in later, so each
  // check below waits for the label.
  const getLabel = () => row.shadowRoot?.querySelector('button')?.getAttribute('aria-label');
  document.body.append(fixture.nativeElement as HTMLElement);
  await vi.waitFor(() => expect(getLabel()).toBe('Ada'));

  fixture.componentRef.setInput('unread', 2);
  await vi.waitFor(() => expect(getLabel()).toBe('Ada, Unread messages: 2'));

  fixture.componentRef.setInput('isGroup', true);
  // The entity is decoded only because isGroup is set; the name of a person would keep it as it
  // is.
  fixture.componentRef.setInput('name', 'Arts &amp; crafts');
  await vi.waitFor(() => expect(getLabel()).toBe('Arts & crafts, Unread messages: 2'));
});
