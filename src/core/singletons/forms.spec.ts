/*
 * Checks how named form fields turn into plain values, and which event data is sent when a form is
 * saved or left.
 */
import { expect, test, vi } from 'vitest';
import { CoreEvents } from './events';
import { CoreForms } from './forms';

test('reads the fields of a form', () => {
  const form = document.createElement('form');
  form.innerHTML = `
    <input name="text" value="a"> <input name="text" value="before" class="cloned-input" disabled> <textarea name="area">b</textarea> <input value="unnamed"> <input type="submit" name="submit" value="Send">
    <input type="checkbox" name="on" checked> <input type="checkbox" name="off">
    <input type="radio" name="choice" value="1"> <input type="radio" name="choice" value="2" checked> <input type="radio" name="choice" value="3">
    <select name="one"><option value="x" selected></option></select>
    <select name="many" multiple><option value="y" selected></option><option value="z" selected></option></select>
  `;
  // The disabled copy shares the name "text" and comes later, so its "before" would win if
  // `isStandIn` did not skip it. The radio buttons give '' for 1, then '2', and the unchecked 3
  // keeps that '2'.
  expect(CoreForms.getDataFromForm(form)).toEqual({
    text: 'a',
    area: 'b',
    on: true,
    off: false,
    choice: '2',
    one: 'x',
    many: ['y', 'z'],
  });
});

test('tells of saved and of abandoned forms', () => {
  const listener = vi.fn();
  const form = document.createElement('form');
  CoreEvents.on(CoreEvents.FORM_ACTION, listener);
  CoreForms.triggerFormSubmittedEvent(form, true, 'site1');
  CoreForms.triggerFormCancelledEvent(undefined);
  // The site id is passed separately from the data, but listeners get it as one more property.
  expect(listener.mock.calls).toEqual([
    [{ action: 'submit', form, online: true, siteId: 'site1' }],
    [{ action: 'cancel', form: undefined }],
  ]);
});
