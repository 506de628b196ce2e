/*
 * Checks when a press of the back button becomes a "backbutton" event. The replaced class collects
 * its instances in `watchers`, and `press` closes the newest one, since a watcher reports only one
 * press and is then followed by another.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { watchBackButton } from './back-button';
import { DeviceScreen } from './screens/screen';

/** The browser's own class, extended by a method that simulates a press of the back button. */
const Original = window.CloseWatcher!;
let watchers: { requestClose(): void }[];
const pressed = vi.fn();

beforeEach(() => {
  watchers = [];
  window.CloseWatcher = class extends Original {
    constructor() {
      super();
      watchers.push(this as unknown as { requestClose(): void });
    }
  };
  document.addEventListener('backbutton', pressed);
});

afterEach(() => {
  window.CloseWatcher = Original;
  document.removeEventListener('backbutton', pressed);
  pressed.mockClear();
});

const press = (): void => watchers.at(-1)!.requestClose();

it('tells the app of each press, until the app lets the browser have one', async () => {
  const release = watchBackButton();
  press();
  press();
  expect(pressed).toHaveBeenCalledTimes(2);

  const screen = new DeviceScreen({ title: 'Camera' });
  // the screen closes with the same button
  press();
  expect(pressed).toHaveBeenCalledTimes(2);
  screen.close();
  await screen.closed;

  document.addEventListener('backbutton', release, { once: true });
  press();
  const used = watchers.length;
  // `release` ran during the event, when the old watcher was already gone, so none followed it.
  // The tap makes exactly one.
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  expect(watchers.length).toBe(used + 1);
  press();
  // Two presses at first, none with the open screen, one that released the button and one after
  // the tap.
  expect(pressed).toHaveBeenCalledTimes(4);
  release();
});
