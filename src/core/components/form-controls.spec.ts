/*
 * Renders form elements in small templates, acts on them as a user would, and reads back texts,
 * attributes and calls. The cases cover the messages for a control's errors, labels of required
 * fields, a password field that can be made readable, and a combobox that gets its value from a
 * modal. Where a component works asynchronously, the test waits for a visible sign of it before it
 * goes on.
 */
import { TestBed } from '@angular/core/testing';
import { FormControl, Validators } from '@angular/forms';
import { expect, test, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { showTemplate } from '@/testing/templates';

// Each row has a value, its validators, the page's own messages and the expected lines. For 12
// with a maximum of 10, the general text names the limit, unless the page has its own text under
// `max`. With two errors, the page's own message comes first, although `required` is the first
// validator.
test.each([
  ['', Validators.required, undefined, ['Required']],
  [12, Validators.max(10), undefined, ['The highest value is 10']],
  [12, Validators.max(10), { max: 'Too much' }, ['Too much']],
  ['', [Validators.required, () => ({ pattern: true })], { pattern: 'No number' }, ['No number', 'Required']],
  ['fine', Validators.required, undefined, []],
])('the errors of %j', (value, validators, errorMessages, texts) => {
  class Page {
    control = new FormControl(value, validators as never);
    errorMessages = errorMessages;
    errorText?: string;
  }
  const fixture = showTemplate(
    '<core-input-errors [control]="control" [errorMessages]="errorMessages" [errorText]="errorText"></core-input-errors>',
    Page,
  );
  const lines = (): string[] =>
    Array.from(
      (fixture.nativeElement as HTMLElement).querySelectorAll('.core-input-error'),
      (line) => line.textContent,
    );
  // The control may be invalid from the start, but errors stay away until it is dirty.
  expect(lines()).toEqual([]);

  fixture.componentInstance.control.markAsDirty();
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  expect(lines()).toEqual(texts);
});

// With `false`, a label that already ends in "Required" loses that word, while one without an
// `aria-label` gets none.
test.each([
  ['core-mark-required', 'Name Required', true],
  ['core-mark-required="true"', 'Name Required', true],
  ['core-mark-required="false" aria-label="Name Required"', 'Name', false],
  ['[core-mark-required]="false"', null, false],
])('<label %s>', (attributes, ariaLabel, hasIcon) => {
  const label = (showTemplate(`<label ${attributes}>Name</label>`).nativeElement as HTMLElement).querySelector(
    'label',
  )!;
  expect([label.getAttribute('aria-label'), !!label.querySelector('ion-icon')]).toEqual([ariaLabel, hasIcon]);
});

test('a password can be shown without leaving its field', async () => {
  const element = showTemplate(
    '<core-show-password name="secret"><input type="password" name="secret"></core-show-password>',
  ).nativeElement as HTMLElement;
  const input = element.querySelector('input')!;
  const button = element.querySelector('ion-button')!;
  await vi.waitFor(() => expect(input.getAttribute('autocorrect')).toBe('off'));
  input.focus();

  const press = (key: string): boolean => button.dispatchEvent(new KeyboardEvent('keyup', { key, bubbles: true }));
  press('Tab');
  expect(input.type).toBe('password');
  // `dispatchEvent` returns false if a listener prevented the default action, which for a pressed
  // mouse button would move the focus away from the field.
  expect(button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }))).toBe(false);
  button.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  expect([input.type, document.activeElement]).toEqual(['text', input]);
  press('Enter');
  expect(input.type).toBe('password');
});

test('a combobox opens one modal and tells what was chosen there', async () => {
  class Page {
    options = { component: 'div' };
    changed = vi.fn();
  }
  const { nativeElement, componentInstance } = showTemplate(
    '<core-combobox interface="modal" selection="All" listboxId="box" [modalOptions]="options" (onChange)="changed($event)"></core-combobox>',
    Page,
  );
  const button = (nativeElement as HTMLElement).querySelector('button')!;
  const answer = new CorePromisedValue<unknown>();
  // The promise stays open until the test resolves it, so the second click comes while the modal
  // is still open.
  const openModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openModal').mockReturnValue(answer);

  button.click();
  button.click();
  expect(openModal.mock.calls).toEqual([[{ component: 'div', id: 'box' }]]);
  answer.resolve('mine');
  await vi.waitFor(() => expect(componentInstance.changed.mock.calls).toEqual([['mine']]));
  expect(button.textContent).toContain('All');

  // A modal closed without a choice gives `undefined`, which must close the combobox without
  // another `onChange`.
  openModal.mockResolvedValue(undefined);
  button.click();
  await vi.waitFor(() => expect(button.getAttribute('aria-expanded')).toBe('false'));
  expect(componentInstance.changed).toHaveBeenCalledTimes(1);
});
