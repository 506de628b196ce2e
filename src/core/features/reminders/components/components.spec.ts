/*
 * Runs the reminder components in TestBed with their real templates and checks what the user sees.
 * The tests of the bell use a logged-in site and read the stored reminders back through
 * CoreReminders, while popovers, toasts and error messages are replaced by spies. The other tests
 * need no site, as they stop before a reminder is read or saved.
 */
import { type Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreLocalNotificationsProvider } from '@/core/services/local-notifications';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreRemindersUnits } from '../constants';
import { CoreReminders } from '../services/reminders';
import { REMINDERS_SITE_SCHEMA } from '../services/reminders/schema';
import {
  CoreRemindersComponentsModule,
  CoreRemindersDateComponent,
  CoreRemindersSetButtonComponent,
  CoreRemindersSetReminderMenuComponent,
} from './components.module';

const { HOUR, DAY } = CoreRemindersUnits;
/**
 * In whole seconds, and taken once when the file loads. The components compare with the running
 * clock, so the tests keep at least half an hour away from it.
 */
const NOW = Math.floor(Date.now() / 1000);
const DUE = { component: 'mod_assign', instanceId: 5, type: 'due' };

beforeEach(() => {
  TestBed.configureTestingModule({ imports: [CoreRemindersComponentsModule] });
});

/** Shows one of the components, with these inputs. */
function show<T>(component: Type<T>, inputs: Partial<T>): { element: HTMLElement; fixture: ComponentFixture<T> } {
  const fixture = TestBed.createComponent(component);
  // Unlike plain assignment to the instance, setInput also leads to ngOnChanges, on which the date
  // component depends.
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.autoDetectChanges();
  return { element: fixture.nativeElement as HTMLElement, fixture };
}

describe('the bell of a date', () => {
  let domUtils: CoreDomUtilsProvider;

  beforeEach(async () => {
    // The schema gives the site's database the place where reminders are stored.
    await useLoggedInSite('student', { schemas: [REMINDERS_SITE_SCHEMA] });
    domUtils = TestBed.inject(CoreDomUtilsProvider);
  });

  // The date is two days ahead, so that a reminder one hour before it is still in the future.
  const showDate = async (more: Partial<CoreRemindersDateComponent> = {}) => {
    const { element, fixture } = show(CoreRemindersDateComponent, {
      ...DUE,
      label: 'Due:',
      title: 'Your bridge',
      time: NOW + 2 * DAY,
      ...more,
    });
    // The button comes late, because ngOnChanges first awaits the stored reminder.
    await vi.waitFor(() => expect(element.querySelector('ion-button')).not.toBeNull());
    // Each try runs change detection before it looks for the icon, since the state changes only
    // after awaited steps of saveReminder.
    const isOn = async (state: boolean): Promise<void> =>
      vi.waitFor(() => {
        fixture.detectChanges();
        expect(element.querySelector('ion-icon[name="fas-bell"]') !== null).toBe(state);
      });
    return { element, fixture, isOn, tap: () => element.querySelector('ion-button')!.click() };
  };

  test('sets, changes and deletes the reminder', async () => {
    // Without a mocked answer this spy would open a real popover. The first tap must not get that
    // far: with no reminder set, it saves one for the time of the date itself.
    const open = vi.spyOn(domUtils, 'openPopover');
    const showToast = vi.spyOn(domUtils, 'showToast').mockResolvedValue(undefined as never);
    const { isOn, tap } = await showDate();
    await isOn(false);
    tap();
    await isOn(true);
    expect(open).not.toHaveBeenCalled();
    expect(await CoreReminders.getReminders(DUE)).toMatchObject([{ timebefore: 0, title: 'Due: Your bridge' }]);

    // Now there is a reminder, so the tap opens the menu, and this is the menu's answer.
    open.mockResolvedValueOnce({ timeBefore: HOUR });
    tap();
    await vi.waitFor(async () => expect(await CoreReminders.getReminders(DUE)).toMatchObject([{ timebefore: HOUR }]));
    // the user closes the menu without a choice
    open.mockResolvedValueOnce(undefined);
    tap();
    // A second component for the same date takes its state from storage, so its bell shows that
    // the reminder was kept.
    await (await showDate()).isOn(true);

    // An object without timeBefore means "delete", whereas undefined means that nothing was
    // chosen.
    open.mockResolvedValueOnce({});
    tap();
    await isOn(false);
    expect(await CoreReminders.getReminders(DUE)).toEqual([]);
    // Four taps give three toasts, as closing the menu shows none. The last one is a bare key
    // because showToast is asked to translate it.
    expect(showToast.mock.calls.map(([text]) => text)).toEqual([
      expect.stringContaining('You will be reminded'),
      expect.stringContaining('You will be reminded'),
      'core.reminders.reminderunset',
    ]);
  });

  test('moves the reminder when a refresh brings another date', async () => {
    const { element, fixture, isOn, tap } = await showDate();
    tap();
    await isOn(true);
    fixture.componentRef.setInput('time', NOW + 5 * DAY);
    // The component doesn't await the update of the stored reminder, so the test has to poll.
    await vi.waitFor(async () =>
      expect(await CoreReminders.getReminders(DUE)).toMatchObject([{ time: NOW + 5 * DAY }]),
    );
    expect(element.textContent).toContain(CoreTimeUtils.userDate((NOW + 5 * DAY) * 1000, 'core.strftimedatetime'));
  });

  test('tells when the device refuses', async () => {
    const showError = vi.spyOn(domUtils, 'showErrorModal').mockResolvedValue(null);
    const error = new Error('Full');
    vi.spyOn(TestBed.inject(CoreLocalNotificationsProvider), 'schedule').mockRejectedValue(error);
    const { isOn, tap } = await showDate();
    tap();
    // saveReminder removes the stored reminder before it passes the error on, so once the message
    // is there, the storage can be checked.
    await vi.waitFor(() => expect(showError).toHaveBeenCalledWith(error));
    await isOn(false);
    expect(await CoreReminders.getReminders(DUE)).toEqual([]);
  });
});

// The first date is over, and the other two lack component, instance and type. In the last row the
// distance is 0, and equal times count as "before".
test.each<[Partial<CoreRemindersDateComponent>, string]>([
  [{ ...DUE, time: 1599994000 }, '13 September 2020'],
  [{ time: NOW + DAY, relativeTo: NOW }, '1 day after'],
  [{ time: 1600000000, relativeTo: 1600000000 }, '0 seconds before'],
])('the date %j reads "%s" and has no bell', async (inputs, expected) => {
  const { element } = show(CoreRemindersDateComponent, inputs);
  await expect.poll(() => element.textContent).toContain(expected);
  expect(element.querySelector('ion-button')).toBeNull();
});

// setReminder returns before it stops the event, so the click bubbles up to the host element.
test('a bell that does not know its date leaves the tap to others', () => {
  const { element } = show(CoreRemindersSetButtonComponent, {});
  const tapped = vi.fn();
  element.addEventListener('click', tapped);
  element.querySelector('ion-button')!.click();
  expect(tapped).toHaveBeenCalledOnce();
});

const ALL = ['At the time', '1 hour before', '12 hours before', '1 day before'];

// Columns: name, inputs, entries shown, and the entry marked as current. 5400 seconds are no whole
// number of hours, so they read as 90 minutes. For the near date, one hour before was half an hour
// ago: that entry is missing, and nothing is marked although the initial value matches it.
test.each<[string, Partial<CoreRemindersSetReminderMenuComponent>, string[], string | undefined]>([
  ['a new reminder', {}, [...ALL, 'Custom…'], undefined],
  [
    'a preset',
    { initialValue: HOUR, noReminderLabel: 'core.reminders.delete' },
    [...ALL, 'Custom…', 'Delete reminder'],
    '1 hour before',
  ],
  ['a time of its own', { initialValue: 5400 }, [...ALL, 'Custom… 90 minutes before'], 'Custom… 90 minutes before'],
  ['two days', { initialValue: 2 * DAY }, [...ALL, 'Custom… 2 days before'], 'Custom… 2 days before'],
  [
    'none',
    { initialValue: -1, noReminderLabel: 'core.settings.disabled' },
    [...ALL, 'Custom…', 'Disabled'],
    'Disabled',
  ],
  ['a near date', { initialValue: HOUR, eventTime: NOW + HOUR / 2 }, ['At the time', 'Custom…'], undefined],
])('the menu for %s', (_, inputs, expected, current) => {
  const { element } = show(CoreRemindersSetReminderMenuComponent, inputs);
  // Gives undefined when there is no element, which is how a menu without a current entry is
  // compared.
  const read = (row?: Element | null): string | undefined => row?.textContent?.trim().replace(/\s+/g, ' ');
  expect([...element.querySelectorAll('ion-item')].map(read)).toEqual(expected);
  expect(read(element.querySelector('[aria-current]'))).toBe(current);
});

test("a time of one's own", async () => {
  const { element } = show(CoreRemindersSetReminderMenuComponent, {});
  // The menu closes itself through the nearest ion-popover, so the test puts one around it.
  const popover = document.createElement('ion-popover');
  const dismiss = vi.spyOn(popover, 'dismiss').mockResolvedValue(true);
  element.replaceWith(popover);
  popover.append(element);
  // The first answer stands for a form closed without a value, after which the menu has to stay
  // open. The second is negative, and the menu takes its absolute value: 5 hours, or 18000
  // seconds.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openPopover')
    .mockResolvedValueOnce(undefined)
    .mockResolvedValueOnce({ value: -5, unit: HOUR });
  // Without a label for "no reminder", the custom entry is the last one.
  const custom = [...element.querySelectorAll('ion-item')].at(-1)!;
  custom.click();
  custom.click();
  // Exactly one call, so the first click has not closed the menu.
  await vi.waitFor(() => expect(dismiss.mock.calls).toEqual([[{ timeBefore: 5 * HOUR }]]));
});
