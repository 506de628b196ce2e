import { expect, test, vi } from 'vitest';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreEvents } from '@/core/singletons/events';
import type { CorePasswordModalParams } from './password-modal';
// The module is loaded here, as it takes a while, which would count for the first test otherwise.
import './password-modal';

const find = <T extends HTMLElement>(selector: string): T =>
  document.querySelector<T>(`core-password-modal ${selector}`)!;

async function open(
  params?: CorePasswordModalParams,
): Promise<{ result: Promise<unknown>; send: (password: string) => void }> {
  // before this event, the dialog has its fields already, but can't be closed
  const presented = new Promise((resolve) => document.addEventListener('ionModalDidPresent', resolve, { once: true }));
  const result = CoreDomUtils.promptPassword(params);
  // the error is checked later in the test
  result.catch(() => undefined);
  await presented;
  const input = await vi.waitFor(() => {
    expect(find('input[name=password]')).toBeTruthy();
    return find<HTMLInputElement>('input[name=password]');
  });
  return {
    result,
    send: (password) => {
      input.value = password;
      input.dispatchEvent(new Event('input', { bubbles: true }));
      find<HTMLFormElement>('form').requestSubmit();
    },
  };
}

test('closes with the password', async () => {
  const { result, send } = await open();
  send('secret');
  expect(await result).toEqual({ password: 'secret' });
});

test('stays open until the password is right', async () => {
  const { result, send } = await open({
    validator: async (password = '') => ({ password, validated: password === 'right', error: 'core.login.password' }),
  });
  send('wrong');
  await vi.waitFor(() => expect(find('.core-input-error')?.textContent).toBe('Password'));
  send('right');
  expect(await result).toMatchObject({ password: 'right', validated: true });
});

test('fails with the error that ended the check', async () => {
  const error = new CoreError('The site is gone');
  const { result, send } = await open({ validator: () => Promise.reject(error) });
  send('secret');
  await expect(result).rejects.toBe(error);
});

test('closing it is no answer', async () => {
  const cancelled = vi.fn();
  const { result } = await open();
  CoreEvents.on(CoreEvents.FORM_ACTION, ({ action }) => cancelled(action));
  find('ion-toolbar ion-button').click();
  await expect(result).rejects.toBeInstanceOf(Error);
  expect(cancelled.mock.calls).toEqual([['cancel']]);
});
