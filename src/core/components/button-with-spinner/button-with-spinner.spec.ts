/*
 * Checks where the focus is after the spinner has come and gone, once with the focus on the
 * wrapped button and once on a button outside, which must keep it.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreSharedModule } from '@/core/shared.module';

@Component({
  template: `
    <core-button-with-spinner [loading]="loading"><button id="start">Start</button></core-button-with-spinner>
    <button id="other">Other</button>
  `,
  imports: [CoreSharedModule],
})
class PageComponent {
  loading = false;
}

it.each([
  ['start', 'start'],
  ['other', 'other'],
])('after the spinner, the focus is where it was: "%s"', async (focused, expected) => {
  const fixture = TestBed.createComponent(PageComponent);
  const element = document.body.appendChild(fixture.nativeElement as HTMLElement);
  const load = async (loading: boolean): Promise<void> => {
    fixture.componentInstance.loading = loading;
    // Setting a plain field doesn't tell Angular that something changed, so the view is marked by
    // hand.
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    // The wrapped button is absent exactly while loading, which shows that the switch has been
    // rendered.
    await vi.waitFor(() => expect(!element.querySelector('#start')).toBe(loading));
  };
  fixture.autoDetectChanges();
  await load(false);
  element.querySelector<HTMLElement>(`#${focused}`)!.focus();
  await load(true);
  await load(false);
  await vi.waitFor(() => expect(document.activeElement?.id).toBe(expected));
});
