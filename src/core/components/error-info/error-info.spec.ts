/*
 * Checks that the rendered details keep harmless markup and lose event handlers, while the error
 * code is shown as plain text.
 */
import { expect, test } from 'vitest';
import { CoreErrorInfoComponent } from './error-info';

test('keeps formats of what a server says, but nothing that runs', () => {
  const element = document.createElement('div');
  element.innerHTML = CoreErrorInfoComponent.render('<b>a</b><img src="x" onerror="alert(1)">', '<i>code</i>');
  expect(element.querySelector('.core-error-info--details b')?.textContent).toBe('a');
  // An i element could only come from a code that was parsed as HTML.
  expect(element.querySelector('[onerror], i')).toBeNull();
  expect(element.querySelector('.core-error-info--code')?.textContent).toBe('Error code: <i>code</i>');

  element.innerHTML = CoreErrorInfoComponent.render('a');
  expect(element.querySelector('.core-error-info--code')).toBeNull();
});
