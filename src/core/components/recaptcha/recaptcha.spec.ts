/*
 * Plays a visit to the captcha page without opening a browser: `messages` and `loaded` take the
 * place of the browser's events, and the test pushes values through them. The order of the steps
 * matters. The expired message has to come before the answer, because the component closes the
 * browser and drops its subscriptions as soon as it has an answer.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { CoreLangProvider } from '@/core/services/lang';
import { CoreUtilsProvider } from '@/core/services/utils';
import { showTemplate } from '@/testing/templates';

it('gets the answer from a page of the site, and forgets it when it expires', async () => {
  const messages = new Subject<{ data: unknown }>();
  const loaded = new Subject<void>();
  const close = vi.fn();
  const executeScript = vi.fn().mockResolvedValue([]);
  const openInApp = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openInApp').mockReturnValue({
    // Any name but `message` gets `loaded`, so the component's `loadstop` subscription ends up
    // there.
    on: (name: string) => (name === 'message' ? messages : loaded),
    close,
    executeScript,
  } as never);
  vi.spyOn(TestBed.inject(CoreLangProvider), 'getCurrentLanguage').mockResolvedValue('pt_br');
  const context = class {
    model: Record<string, string> = {};
  };
  const fixture = showTemplate(
    `<core-recaptcha publicKey="k" siteUrl="https://s.example" modelValueName="value" showRequiredError="true" [model]="model">
     </core-recaptcha>`,
    context,
  );
  // The component writes the answer into this same object, so later reads of `model` see it.
  const { model } = fixture.componentInstance;
  const element = fixture.nativeElement as HTMLElement;
  // The language is read asynchronously. A tap before that would put `lang=undefined` into the
  // address.
  await fixture.whenStable();
  expect(element.textContent).toContain('Required');

  element.querySelector('ion-button')!.click();
  expect(openInApp).toHaveBeenCalledWith('https://s.example/webservice/recaptcha.php?lang=pt_br');
  loaded.next();
  expect(executeScript).toHaveBeenCalledWith({ code: expect.stringContaining('recaptchacallback') });

  messages.next({ data: { action: 'expired' } });
  await fixture.whenStable();
  expect([model['value'], element.textContent.includes('expired'), element.textContent.includes('Required')]).toEqual([
    '',
    true,
    false,
  ]);
  // A message without data matches neither action, so it must leave the subscription in place for
  // the answer that follows.
  messages.next({ data: undefined });
  messages.next({ data: { action: 'callback', value: 'V' } });
  await fixture.whenStable();
  expect([model['value'], element.textContent.trim(), close.mock.calls.length, messages.observed]).toEqual([
    'V',
    'Answered',
    1,
    false,
  ]);
});
