/*
 * Opens the help with and without scanning and clicks through its questions, checking after each
 * click which answers are open.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreUtilsProvider } from '@/core/services/utils';
import { eventually } from '../../testing';
import { CoreLoginComponentsModule, CoreLoginSiteHelpComponent } from '../components.module';

it.each([
  [true, 6],
  [false, 5],
])('answers one question at a time; scanning codes: %s', async (canScan, count) => {
  TestBed.configureTestingModule({ imports: [CoreLoginComponentsModule] });
  vi.spyOn(TestBed.inject(CoreUtilsProvider), 'canScanQR').mockReturnValue(canScan);
  const fixture = TestBed.createComponent(CoreLoginSiteHelpComponent);
  const element = fixture.nativeElement as HTMLElement;
  // Outside the document the answers would have a height of 0, and the component would wait for
  // them without end.
  document.body.append(element);
  fixture.autoDetectChanges();
  // the heights of the answers are known after this
  await eventually(() => expect(element.classList).toContain('hydrated'));

  const questions = element.querySelectorAll('ion-item');
  // An answer counts as open when it isn't inert.
  const open = () => [...element.querySelectorAll('.core-login-site-help--answer:not([inert])')].map(({ id }) => id);
  expect([questions.length, open()]).toEqual([count, []]);
  // The second click closes answer 1 by opening answer 5, and the third closes answer 5 again.
  for (const [index, expected] of [
    [0, ['question-1-answer']],
    [4, ['question-5-answer']],
    [4, []],
  ] as const) {
    questions[index].click();
    expect(open()).toEqual(expected);
  }
});
