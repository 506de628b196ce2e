/*
 * Runs the infinite loading component in a real `ion-content` 300px high. The host's `load` only
 * stores the callback, so the first test decides when a page has arrived, and the second one
 * counts the requests after an error.
 */
import { expect, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';

class List {
  rows = 0;
  failed = false;
  done?: () => void;
  load = vi.fn((done: () => void) => (this.done = done));
}

const template = `
  <div style="height: 300px"><ion-content>
    <div [style.height.px]="rows * 50"></div>
    <core-infinite-loading [enabled]="rows < 20" [error]="failed" (action)="load($event)"></core-infinite-loading>
  </ion-content></div>
`;

test('loads pages until the screen is full', async () => {
  const { componentInstance: list, ngZone } = showTemplate(template, List);
  for (const pages of [1, 2]) {
    await vi.waitFor(() => expect(list.load).toHaveBeenCalledTimes(pages));
    ngZone!.run(() => {
      list.rows += 5;
      list.done?.();
    });
  }
  // Ten rows make 500px, so 200px remain below the visible 300px, more than the threshold of 45px.
  // The wait gives an unwanted third request the time to show up.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(list.load).toHaveBeenCalledTimes(2);
});

test('waits for the user after a failure', async () => {
  class FailedList extends List {
    override failed = true;
  }
  const fixture = showTemplate(template, FailedList);
  const button = (fixture.nativeElement as HTMLElement).querySelector('ion-button')!;
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(fixture.componentInstance.load).not.toHaveBeenCalled();

  expect(button.textContent.trim()).toBe('Try again');
  button.click();
  // The first request is still open, so `loadMore` must ignore this click.
  button.click();
  expect(fixture.componentInstance.load).toHaveBeenCalledTimes(1);
});
