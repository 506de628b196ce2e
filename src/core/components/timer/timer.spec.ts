/*
 * Runs the countdown and the stopwatch on a fake clock that starts at 1000 seconds, so an
 * `endTime` of 1901 leaves 901 seconds. `show` renders a template, and its `pass` moves the clock
 * on and returns the visible text.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';

class Page {
  ended = vi.fn();
}

function show(template: string) {
  // Must come before rendering, as the timer starts its interval when it is created.
  vi.useFakeTimers({ now: 1_000_000 });
  onTestFinished(() => void vi.useRealTimers());
  const fixture = showTemplate(template, Page);
  const element = (fixture.nativeElement as HTMLElement).firstElementChild!;
  const pass = (seconds: number): string => {
    vi.advanceTimersByTime(seconds * 1000);
    return element.textContent.replace(/\s+/g, ' ').trim();
  };
  return { element, pass, ended: fixture.componentInstance.ended };
}

test('counts down, with classes for the last minutes', () => {
  const { element, pass, ended } = show(
    '<core-timer endTime="1901" [underTimeClassThresholds]="[900, 300]" (finished)="ended()"></core-timer>',
  );
  const classes = (): string[] => Array.from(element.classList).filter((name) => name.startsWith('core-timer'));
  expect([pass(0.2), classes()]).toEqual(['00:15:01', []]);
  expect([pass(500), classes()]).toEqual(['00:06:41', ['core-timer-under-900']]);
  // After 601 whole seconds, 300 are left. A threshold includes its own number, and its class
  // replaces that of the next higher one.
  expect([pass(101), classes()]).toEqual(['00:05:00', ['core-timer-under-300']]);
  expect([pass(201), classes()]).toEqual(['00:01:39', ['core-timer-under-300', 'core-timer-timeleft-99']]);
  pass(1);
  expect(classes()).toContain('core-timer-timeleft-98');
  expect(classes()).not.toContain('core-timer-timeleft-99');

  expect(ended).not.toHaveBeenCalled();
  expect(pass(200)).toBe('Time is up!');
  pass(10);
  expect(ended).toHaveBeenCalledTimes(1);
});

test('the last seconds cannot be hidden', () => {
  const { element, pass } = show('<core-timer endTime="1105" hiddable="true"></core-timer>');
  expect(pass(0.2)).toContain('Hide');
  element.querySelector('button')!.click();
  expect(pass(1)).toBe('( Show )');
  // 99 seconds are left, which is under the limit for hiding, so the time comes back without a
  // tap.
  expect(pass(5)).toBe('00:01:39');
});

test('a stopwatch ends at its time', () => {
  const { pass, ended } = show(
    '<core-chrono [running]="true" [hours]="false" [endTime]="5000" (onEnd)="ended()"></core-chrono>',
  );
  // Here `endTime` is a duration in milliseconds. The stopwatch stays at 5 seconds although 14
  // have passed.
  expect([pass(4), ended.mock.calls.length]).toEqual(['00:04', 0]);
  expect([pass(10), ended.mock.calls.length]).toEqual(['00:05', 1]);
});
