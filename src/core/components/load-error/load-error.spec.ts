/*
 * Checks that both components which can stand in for failed content behave alike: a message and a
 * button, a spinner during the attempt, then the button again. One test body serves both
 * templates, as each hands `doRefresh` an object with a `complete` function.
 */
import { expect, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';
import type { CoreRefresher } from './types';

class Page {
  doRefresh = vi.fn<(refresher: CoreRefresher) => void>();
}

test.each([
  ['in place of the content', '<core-load-error (retry)="doRefresh($event)"></core-load-error>'],
  [
    'in place of a list',
    '<core-infinite-loading error="true" (action)="doRefresh({ complete: $event })"></core-infinite-loading>',
  ],
])('%s, it says what has happened and can be tried again, one time after the other', async (_place, template) => {
  const { componentInstance: page, nativeElement, ngZone } = showTemplate(template, Page);
  // Only an element in the document can have the focus.
  const element = document.body.appendChild(nativeElement as HTMLElement);
  const findButton = () => element.querySelector('ion-button');
  expect(element.querySelector('[role=status]')?.textContent).toContain('The content could not be loaded.');

  // The second round shows that `complete` has ended the first attempt, since further taps are
  // ignored until then.
  for (const times of [1, 2]) {
    // the button is hidden until its component is ready
    await vi.waitFor(() => expect(findButton()!.classList).toContain('hydrated'));
    // The inner button takes the focus, but `document.activeElement` gives its host, the
    // `ion-button`.
    findButton()!.shadowRoot!.querySelector('button')!.focus();
    findButton()!.click();
    await vi.waitFor(() => expect(findButton()).toBeNull());
    expect(element.querySelector('ion-spinner')?.getAttribute('aria-label')).toBe('Loading');
    expect(page.doRefresh).toHaveBeenCalledTimes(times);

    ngZone!.run(() => page.doRefresh.mock.lastCall![0].complete());
    // the focus is on the button again, for people who use the keyboard
    await vi.waitFor(() => expect(document.activeElement === findButton()).toBe(true));
  }
});
