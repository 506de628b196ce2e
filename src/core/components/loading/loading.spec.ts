/*
 * Drives the loading component through a host whose `loaded` flag is bound to `hideUntil`, and
 * checks what can be noticed outside: text, `aria-busy`, events, scroll position and focus. After
 * each change of the flag, the tests mark the host for checking and wait until the fixture is
 * stable, so that the new value has reached the component.
 */
import { expect, test, vi } from 'vitest';
import { CoreEvents } from '@/core/singletons/events';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { showTemplate } from '@/testing/templates';
import { CoreLoadingComponent } from './loading';

class Page {
  loaded = false;
}

function show(loaded: boolean) {
  const events = vi.fn();
  // Must listen before the template is shown, as content that is there from the start triggers its
  // event in `ngAfterViewInit`.
  CoreEvents.on(CoreEvents.CORE_LOADING_CHANGED, ({ loaded }) => events(loaded));
  class LoadedPage extends Page {
    override loaded = loaded;
  }
  const fixture = showTemplate(
    `
    <div style="height: 300px">
      <ion-content><core-loading [hideUntil]="loaded"><div style="height: 1000px">content</div></core-loading></ion-content>
    </div>
  `,
    LoadedPage,
  );
  const element = (fixture.nativeElement as HTMLElement).querySelector('core-loading')!;
  return { events, element, fixture, component: CoreDirectivesRegistry.require(element, CoreLoadingComponent) };
}

test('shows a spinner until the content is there', async () => {
  const { fixture, element, events, component } = show(false);
  const ready = vi.fn();
  // Not awaited, because the promise stays open until `loaded` is set further down.
  void component.ready().then(ready);
  await fixture.whenStable();
  expect([element.textContent.trim(), element.getAttribute('aria-busy')]).toEqual(['Loading', 'true']);
  // The component starts as not loaded, so `changeState(false)` changes nothing and triggers no
  // event.
  expect([events.mock.calls.length, ready.mock.calls.length]).toEqual([0, 0]);

  fixture.componentInstance.loaded = true;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  expect([element.textContent.trim(), element.getAttribute('aria-busy')]).toEqual(['content', 'false']);
  expect(events.mock.calls).toEqual([[true]]);
  expect(ready).toHaveBeenCalled();
});

test('returns to where the user was when the content comes again', async () => {
  const { fixture, element, events, component } = show(true);
  const scrollElement = await element.closest('ion-content')!.getScrollElement();
  // Before the content has its height, the browser would cut the scroll position down to the
  // smaller range.
  await vi.waitFor(() => expect(scrollElement.scrollHeight).toBeGreaterThan(900));
  scrollElement.scrollTop = 400;

  for (const loaded of [false, true]) {
    fixture.componentInstance.loaded = loaded;
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
  }
  // The position is restored after further asynchronous steps, which `whenStable` may not cover.
  await vi.waitFor(() => expect(scrollElement.scrollTop).toBe(400));
  expect(events.mock.calls).toEqual([[true], [false], [true]]);
  await component.ready();
});

test('gives the focus back, or to what has come in place of the button that had it', async () => {
  class FocusPage extends Page {
    override loaded = true;
    hasButton = true;
  }
  const fixture = showTemplate(
    '<core-loading [hideUntil]="loaded"><p>Right!</p>@if (hasButton) { <button>Submit</button> }</core-loading>',
    FocusPage,
  );
  const page = fixture.nativeElement as HTMLElement;
  const reload = async (hasButton: boolean): Promise<string | undefined> => {
    for (const loaded of [false, true]) {
      Object.assign(fixture.componentInstance, { loaded, hasButton });
      fixture.changeDetectorRef.markForCheck();
      await fixture.whenStable();
    }
    return document.activeElement?.textContent.trim();
  };
  page.querySelector('button')!.focus();
  // The calls run one after the other: the second starts with the focus on the button, which then
  // doesn't come back.
  expect([await reload(true), await reload(false)]).toEqual(['Submit', 'Right!']);
});
