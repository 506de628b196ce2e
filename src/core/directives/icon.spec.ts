/*
 * Renders icons in real templates and counts those whose shadow root holds a drawn path. One test
 * delays the kit's own file requests to see whether a late answer changes an icon; the other
 * registers an SVG first and expects no request at all.
 */
import type { ComponentFixture } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreUtils } from '@/core/services/utils';
import { showTemplate } from '@/testing/templates';
import { includeIcons } from './icon';

const countDrawn = ({ nativeElement }: ComponentFixture<object>): number =>
  Array.from((nativeElement as HTMLElement).querySelectorAll('ion-icon')).filter((icon) =>
    icon.shadowRoot?.querySelector('path'),
  ).length;

test('an icon keeps showing what its name says, whatever the UI kit finds under that name, and however late', async () => {
  // from the second icon on, the kit looks for the file as soon as it sees the name
  const first = showTemplate('<ion-icon name="fas-star"></ion-icon>');
  await vi.waitFor(() => expect(countDrawn(first)).toBe(1));

  // Kept before the spy replaces it, as the mock would otherwise call itself without end.
  const { fetch } = window;
  const isLate = (address: unknown): boolean => String(address).includes('/svg/'); // the folder of the kit
  let late: Promise<Response> | undefined;
  vi.spyOn(window, 'fetch').mockImplementation((address, options) => {
    const answer = fetch(address, options);
    // The request starts at once, but its answer is held back for 300 ms, so files from other
    // folders can be drawn first. Without a request to the kit's folder, `late` stays undefined
    // and awaiting it ends immediately.
    return isLate(address) ? (late = CoreUtils.wait(300).then(() => answer)) : answer;
  });
  const fixture = showTemplate(
    `<ion-icon name="fas-umbrella"></ion-icon> @if (more) { <ion-icon [name]="'fas-umbrella'"></ion-icon> }`,
    class {
      more = false;
    },
  );
  await vi.waitFor(() => expect(countDrawn(fixture)).toBe(1));
  fixture.componentInstance.more = true;
  fixture.detectChanges();
  await vi.waitFor(() => expect(countDrawn(fixture)).toBe(2));
  await late;
  // `late` ends with the response, before its body is read and drawn, so a wrong icon needs this
  // time to show up.
  await CoreUtils.wait(100);
  expect(countDrawn(fixture)).toBe(2);
});

test('icons that the app has in its scripts are drawn without loading a file', async () => {
  includeIcons({ 'fas-anchor': '<svg viewBox="0 0 8 8"><path d="M0 0h8v8z"/></svg>' });
  const fetched = vi.spyOn(window, 'fetch');
  const fixture = showTemplate(`<ion-icon name="fas-anchor"></ion-icon> <ion-icon [name]="'fas-anchor'"></ion-icon>`);
  await vi.waitFor(() => expect(countDrawn(fixture)).toBe(2));
  expect(fetched).not.toHaveBeenCalled();
});
