/*
 * Puts a row 300 pixels wide with 1000 pixels of content next to its controls, presses one button,
 * and checks the position that the component reports in both writing directions.
 */
import { expect, onTestFinished, test } from 'vitest';
import { showTemplate } from '@/testing/templates';
import type { CoreHorizontalScrollControlsComponent } from './horizontal-scroll-controls';

// The row can scroll by 700 pixels. From 600, a step to the right would reach 900, which is
// limited to 700, the end. From right to left, positions run from -700 to 0.
test.each([
  ['ltr', 600, 1, 'end'],
  ['ltr', 0, 1, 'middle'],
  ['ltr', 200, -1, 'start'],
  ['rtl', 0, -1, 'middle'],
  ['rtl', -600, -1, 'start'],
  ['rtl', -200, 1, 'end'],
] as const)('%s: from %i, a step of %i leads to "%s"', async (dir, from, step, position) => {
  document.documentElement.dir = dir;
  onTestFinished(() => document.documentElement.removeAttribute('dir'));
  const fixture = showTemplate(`
    <div id="row" style="width: 300px; overflow-x: auto"><div style="width: 1000px; height: 10px"></div></div>
    <core-horizontal-scroll-controls aria-controls="row"></core-horizontal-scroll-controls>
  `);
  const row = (fixture.nativeElement as HTMLElement).querySelector('#row')!;
  const controls = fixture.debugElement.query((child) => child.name.endsWith('controls'))
    .componentInstance as CoreHorizontalScrollControlsComponent;
  row.scrollLeft = from;
  controls.updateScrollPosition();
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();

  (fixture.nativeElement as HTMLElement).querySelectorAll('ion-button')[step === 1 ? 1 : 0].click();
  expect(controls.scrollPosition).toBe(position);
});
