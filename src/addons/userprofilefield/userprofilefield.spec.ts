/*
 * Checks the profile fields from the module down to the page: what a profile shows, how a form
 * begins, what is sent to the site and which fields count as unsupported. The handlers are the
 * real ones, registered by the initializers of the module. `showField` renders a field and waits
 * until it is there. Tests that ask the delegate directly have to wait for the handlers
 * themselves.
 */
import { ApplicationInitStatus, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormGroup } from '@angular/forms';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreUserComponentsModule } from '@/core/features/user/components/components.module';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { CoreSharedModule } from '@/core/shared.module';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { AddonUserProfileFieldModule } from './userprofilefield.module';

/**
 * The name of the control in the form and of the value sent: a fixed prefix, then the shortname
 * `x` that the tests use.
 */
const NAME = 'profile_field_x';

// Repeated for each test, as the test bed is reset between them.
beforeEach(() => {
  TestBed.configureTestingModule({ imports: [AddonUserProfileFieldModule] });
});

/** Shows a field in a form for a new account, or in a profile. */
async function showField(field: CoreUserProfileField, isEdited: boolean) {
  // profiles are shown with the filters of the site
  if (!isEdited) await useLoggedInSite();
  // Created out here, so that a test can read the control that the field adds to it.
  const form = new FormGroup({});
  @Component({
    template:
      '<core-user-profile-field [field]="field" [edit]="isEdited" [signup]="true" [form]="form"></core-user-profile-field>',
    imports: [CoreSharedModule, CoreUserComponentsModule],
  })
  class Page {
    /**
     * The right side means the parameter of the function, not the property. It is spread last, so
     * a case can replace the defaults. The name has tags, and the wait below ends once they are
     * rendered as markup.
     */
    field = { shortname: 'x', name: 'The <b>field</b>', ...field };
    isEdited = isEdited;
    form = form;
  }
  const fixture = TestBed.createComponent(Page);
  fixture.autoDetectChanges();
  const element = fixture.nativeElement as HTMLElement;
  // its code may have to be loaded first
  await vi.waitUntil(() => element.textContent?.includes('The field'));
  // The form starts without controls, so the control is looked up after the wait.
  return { element, form, control: form.get(NAME)!, detectChanges: () => fixture.detectChanges() };
}

// `displayvalue` wins over `value` where both are given. 1599994000 is 10:46:40 UTC, which is 13
// September in zones from UTC-10 to UTC+13.
test.each<[CoreUserProfileField, string]>([
  [{ type: 'text', value: 'Any <i>thing</i>' }, 'Any thing'],
  [{ type: 'text', value: 'a <b and c' }, 'a <b and c'],
  [{ type: 'social', value: '@ada' }, '@ada'],
  [{ type: 'textarea', value: '<p>One</p>' }, 'One'],
  [{ type: 'menu', value: 'a', displayvalue: 'A' }, 'A'],
  [{ type: 'checkbox', value: '0' }, 'No'],
  [{ type: 'checkbox', value: 1 }, 'Yes'],
  [{ type: 'datetime', value: '1599994000' }, '13 September 2020'],
  [{ type: 'datetime', value: '1600000000', displayvalue: 'In autumn' }, 'In autumn'],
])('shows %j', async (field, expected) => {
  const { element } = await showField(field, false);
  // Polled, because the value may appear later than the name.
  await expect.poll(() => element.textContent).toContain(expected);
});

// A locked field is valid though it is empty, and an unticked box is not. The menu has two options
// in `param1` but must show a third element, so the list has one more choice than the site names.
test.each<[CoreUserProfileField, unknown, boolean, string]>([
  [{ datatype: 'text', defaultdata: 'me' }, 'me', true, 'ion-input'],
  [{ datatype: 'text', locked: 1 }, undefined, true, 'ion-input'],
  [{ datatype: 'menu', param1: 'A\r\nB' }, undefined, false, 'ion-select-option:nth-of-type(3)'],
  [{ datatype: 'checkbox', defaultdata: '0' }, false, false, 'ion-checkbox'],
  [{ datatype: 'checkbox', defaultdata: '1' }, true, true, 'ion-checkbox'],
  [{ datatype: 'datetime', defaultdata: '0' }, '', false, 'ion-input[readonly]'],
  [{ datatype: 'datetime', defaultdata: '1600000000' }, '2020-09-13T12:26:40.000Z', true, 'ion-input'],
  [{ datatype: 'textarea', defaultdata: 'One' }, 'One', true, 'core-rich-text-editor [role="textbox"]'],
])('edits %j, which has to be filled in: begins with %j, valid is %s', async (field, value, isValid, input) => {
  const { element, control } = await showField({ required: 1, ...field }, true);
  // The cases write undefined for "no value", so null is turned into that before comparing.
  expect([control.value ?? undefined, control.valid]).toEqual([value, isValid]);
  expect(element.querySelector(input)).not.toBeNull();
});

// An expected undefined stands for a field that must be missing from the data.
test.each([
  ['text', '<b>Any</b>thing', 'Anything'],
  ['text', 'a <b', 'a <b'], // no tag
  ['text', null, ''],
  ['social', '@ada', '@ada'],
  ['menu', 'A', 'A'],
  ['menu', '', undefined],
  ['checkbox', true, 1],
  ['checkbox', false, 0],
  ['datetime', '2020-09-13T12:26:40.000Z', 1600000000],
  ['datetime', '', undefined],
  ['textarea', 'One\nTwo', '{"text":"<p>One<br>Two</p>","format":1}'],
  ['textarea', '', undefined],
])('of the type "%s" and the entry %j, sends %j', async (type, entry, value) => {
  // No component is rendered here, so the test itself waits until the handlers are registered.
  await TestBed.inject(ApplicationInitStatus).donePromise;
  const send = (formValues: object) =>
    CoreUserProfileFieldDelegate.getDataForFields(
      [{ datatype: type, shortname: 'x' }],
      true,
      'email',
      formValues as Record<string, unknown>,
    );
  // Text with a null entry is still sent, with the value ''; an empty menu, date or longer text
  // gives an empty list.
  expect(await send({ [NAME]: entry })).toEqual(value === undefined ? [] : [{ type, name: NAME, value }]);
  expect(await send({})).toEqual([]); // the form has no such field
});

// 'abc' is no number and sets no limit.
test.each([
  ['abc', '0', null, 'text'],
  ['30', '1', 30, 'password'],
])('limits a text: %s, %s', async (param2, param3, maxlength, type) => {
  const { element } = await showField({ datatype: 'text', required: 0, param2, param3 }, true);
  const input = element.querySelector('ion-input')!;
  expect([input.maxlength, input.type]).toEqual([maxlength, type]);
});

test('chooses a date', async () => {
  const { element, control, detectChanges } = await showField(
    { datatype: 'datetime', required: 0, param1: '2000', param2: '2030', param3: '0' },
    true,
  );
  element.querySelector<HTMLElement>('ion-input')!.click();
  detectChanges();
  // Looked up in the whole document, as the modal is opened outside the element of the field.
  const picker = await vi.waitUntil(() => document.querySelector('ion-datetime'));
  // A bare year becomes its first moment as the lower limit and its last second as the upper one.
  // With `param3` '0' the picker offers no time.
  expect([picker.min, picker.max, picker.presentation]).toEqual(['2000-01-01T00:00:00', '2030-12-31T23:59:59', 'date']);
  picker.dispatchEvent(new CustomEvent('ionChange', { detail: { value: '2020-09-13T10:00:00' } }));
  detectChanges();
  // The picked text names no zone, and the control must hold it as 10:00 UTC. Months count from 0,
  // so 8 is September.
  expect(new Date(control.value as string)).toEqual(new Date(Date.UTC(2020, 8, 13, 10)));
  expect(element.querySelector('ion-input')!.value).toBe('13 September 2020');
  // The modal lies outside the fixture, so it is closed here and doesn't stay for a later test.
  await document.querySelector('ion-modal')!.dismiss();
});

test('a site can switch a type off, but not for those who have no account yet', async () => {
  const demoSite = await useDemoSite();
  const field = { type: 'text', shortname: 'x' };
  // Set before the login, so that the site has the feature disabled from the start of the session.
  demoSite.disabledFeatures = ['CoreUserProfileFieldDelegate_AddonUserProfileFieldText'];
  await initializeDatabases();
  await logIn(demoSite, 'student');
  // Menus stay enabled, so finding their handler shows that the handlers are ready. Without this
  // wait, a missing text handler would prove nothing.
  await vi.waitUntil(() => CoreUserProfileFieldDelegate.hasHandler('menu', true));

  // The last argument says whether somebody is signing up: with true, the disabled type still gets
  // its component.
  expect([
    await CoreUserProfileFieldDelegate.getComponent(field, false),
    !!(await CoreUserProfileFieldDelegate.getComponent(field, true)),
  ]).toEqual([undefined, true]);
  // Sending data for a disabled type fails loudly instead of dropping the entry.
  await expect(CoreUserProfileFieldDelegate.getDataForField(field, false, '', { [NAME]: 'a' })).rejects.toThrow(
    'User profile field handler not found.',
  );
});

test('knows what nobody could fill in', async () => {
  await TestBed.inject(ApplicationInitStatus).donePromise;
  const isUnsupported = (...fields: CoreUserProfileField[]): boolean =>
    CoreUserProfileFieldDelegate.hasRequiredUnsupportedField(fields);
  // No handler is registered for 'colour'. That matters when such a field is required; an optional
  // one can be left empty, and no fields at all are fine.
  expect([
    isUnsupported(),
    isUnsupported({ datatype: 'text', required: 1 }, { datatype: 'colour', required: 0 }),
    isUnsupported({ datatype: 'colour', required: 1 }),
  ]).toEqual([false, false, true]);
});
