/*
 * Checks when the form emits its text, and what is left in the field or on the device afterwards.
 * `show` renders the form inside `Page`, whose `busy` and `sent` are bound to it, and returns
 * `press` for playing the Enter key. The device has to be chosen before `show`, since the form
 * asks for the platform while it reads the setting. The last test renders its own template and
 * needs a logged-in site, because the unsent text is stored there.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreConfigProvider } from '@/core/services/config';
import { playDevice } from '@/device/profile';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

/**
 * `busy` disables sending in the template of `show`, but removes the whole form in the last test.
 */
class Page {
  busy = false;
  sent = vi.fn();
}

async function show(setting: number) {
  vi.spyOn(TestBed.inject(CoreConfigProvider), 'get').mockResolvedValue(setting);
  // Trimming and the replacement of the line break turn this message into `a<br>b`, which the
  // tests expect from `sent`.
  const fixture = showTemplate(
    '<core-send-message-form message="  a\nb " [sendDisabled]="busy" (onSubmit)="sent($event)"></core-send-message-form>',
    Page,
  );
  await new Promise((resolve) => setTimeout(resolve)); // until the setting for the Enter key is read
  const area = (fixture.nativeElement as HTMLElement).querySelector('textarea')!;
  // Both events are needed: the form decides on `keydown` whether Enter sends, and submits on
  // `keyup`.
  const press = (init: KeyboardEventInit = {}): void =>
    ['keydown', 'keyup'].forEach((type) =>
      area.dispatchEvent(new KeyboardEvent(type, { key: 'Enter', bubbles: true, cancelable: true, ...init })),
    );
  return { fixture, area, press, sent: fixture.componentInstance.sent };
}

// The columns are the device, the stored setting, what is special about the key press, and whether
// it sends. With the setting at 0, `sendOnEnter` is false, so only Enter with Ctrl sends, and only
// if the device isn't mobile: `browser` with `ctrlKey` gives true, `android` with `ctrlKey` gives
// false.
test.each([
  ['android', 1, {}, true],
  ['android', 0, {}, false],
  ['android', 0, { ctrlKey: true }, false],
  ['browser', 1, {}, true],
  ['browser', 1, { shiftKey: true }, false],
  ['browser', 1, { isComposing: true }, false],
  ['browser', 0, {}, false],
  ['browser', 0, { ctrlKey: true }, true],
] as const)('%s, setting %i: Enter with %j', async (device, setting, keys, sends) => {
  playDevice(device);
  const { press, sent } = await show(setting);
  press(keys);
  expect(sent.mock.calls).toEqual(sends ? [['a<br>b']] : []);
});

test('the button answers the keyboard', async () => {
  const { fixture, area, sent } = await show(0);
  // An element outside the document can't get the focus, so the last check would fail without
  // this.
  document.body.append(fixture.nativeElement as HTMLElement);
  const button = (fixture.nativeElement as HTMLElement).querySelector('ion-button')!;
  button.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter', bubbles: true }));
  expect(sent.mock.calls).toEqual([['a<br>b']]);
  // so that the user can write the next message at once
  expect(document.activeElement).toBe(area);
});

test('sends once, and nothing while it is busy', async () => {
  const { fixture, area, press, sent } = await show(1);
  fixture.componentInstance.busy = true;
  // `busy` was changed from outside the template, so the view has to be marked before the form
  // gets the new value.
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  // Nothing is sent on `keyup`, as `sends` has already answered false on `keydown`. The text stays
  // in the field for the next press.
  press();
  expect(sent).not.toHaveBeenCalled();

  fixture.componentInstance.busy = false;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  press();
  await fixture.whenStable();
  // The press before has emptied the message, so this one finds no text and emits nothing.
  press();
  expect(sent).toHaveBeenCalledTimes(1);
  expect(area.value).toBe('');
});

test('who comes back finds what was typed, until it is sent', async () => {
  const { site } = await useLoggedInSite();
  const fixture = showTemplate(
    '@if (!busy) { <core-send-message-form place="here" (onSubmit)="sent($event)"></core-send-message-form> }',
    Page,
  );
  const { componentInstance: page, changeDetectorRef } = fixture;
  const getArea = (): HTMLTextAreaElement => (fixture.nativeElement as HTMLElement).querySelector('textarea')!;
  // Removing the form and showing it again creates a new component, which restores the text stored
  // for `here`. The first round sends that text. When its form is then destroyed, the empty
  // message makes it forget the stored text, so the second round has nothing to send and `sent` is
  // called once in all.
  const comeBackAndSend = async (): Promise<void> => {
    for (const busy of [true, false]) {
      page.busy = busy;
      changeDetectorRef.markForCheck();
      await fixture.whenStable();
    }
    getArea().form!.dispatchEvent(new Event('submit', { cancelable: true }));
  };
  await fixture.whenStable();
  getArea().value = 'I will be';
  // Setting `value` from code fires no event, so the form would not notice the text without this
  // one.
  getArea().dispatchEvent(new Event('input'));
  // the app may end while somebody is still writing
  await vi.waitFor(async () => expect(await site.getLocalSiteConfig('unsent:here', '')).toBe('I will be'));
  await comeBackAndSend();
  await comeBackAndSend();
  expect(page.sent.mock.calls).toEqual([['I will be']]);
});
