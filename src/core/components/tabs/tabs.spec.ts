/*
 * Puts `core-tabs` into a small host page and checks it through its buttons, its visible content
 * and its own methods. Each test starts with `open`, which replaces the zoom setting, fills the
 * host's properties and waits until Angular is stable. Later changes to the host reach the tabs
 * through change detection and a timeout, so the tests wait before they check.
 */
import { Component, ViewChild } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { CoreSettingsHelperProvider } from '@/core/features/settings/services/settings-helper';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreTabsComponent } from './tabs';

@Component({
  template: `<div [style.width.px]="width">
    <core-tabs [hideUntil]="loaded" [selectedIndex]="start" (ionChange)="changes.push($event.title)">
      @for (name of names; track name) {
        <core-tab [title]="name" [enabled]="name !== disabled" (ionSelect)="changes.push('select ' + name)"
          ><ng-template>About {{ name }}</ng-template></core-tab
        >
      }
    </core-tabs>
  </div>`,
  imports: [CoreSharedModule],
})
class PageComponent {
  @ViewChild(CoreTabsComponent) tabs!: CoreTabsComponent;
  loaded = true;
  names = ['A', 'B', 'C'];
  disabled = '';
  start = 0;
  width = 375;
  changes: string[] = [];
}

async function open(
  page: Partial<PageComponent> = {},
  zoom = 100,
): Promise<{ fixture: ComponentFixture<PageComponent>; tabs: CoreTabsComponent }> {
  // Has to come before the component is created, as providers can't be overridden once the
  // injector exists.
  TestBed.overrideProvider(CoreSettingsHelperProvider, { useValue: { getZoom: async () => zoom } });
  const fixture = TestBed.createComponent(PageComponent);
  Object.assign(fixture.componentInstance, page);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return { fixture, tabs: fixture.componentInstance.tabs };
}

const buttons = (fixture: ComponentFixture<unknown>): string[] =>
  Array.from((fixture.nativeElement as HTMLElement).querySelectorAll('[role="tab"]'), (button) =>
    button.textContent!.trim(),
  );
const shown = (fixture: ComponentFixture<unknown>): string | undefined =>
  (fixture.nativeElement as HTMLElement).querySelector('core-tab.selected')?.textContent?.trim();

describe('tabs', () => {
  it('show the first enabled one, and others when they are chosen', async () => {
    const { fixture, tabs } = await open({ disabled: 'A' });
    expect(buttons(fixture)).toEqual(['B', 'C']);
    expect(shown(fixture)).toBe('About B');

    (fixture.nativeElement as HTMLElement).querySelectorAll<HTMLElement>('[role="tab"]')[1].click();
    await fixture.whenStable();
    expect(shown(fixture)).toBe('About C');
    // `selectByIndex` counts disabled tabs too, unlike the buttons above: 0 is the disabled A, and
    // 2 is C, which is already selected. Neither call may add an event.
    await tabs.selectByIndex(0);
    await tabs.selectByIndex(2);
    expect(fixture.componentInstance.changes).toEqual(['select B', 'B', 'select C', 'C']);
  });

  it('follow the order of the page, and hide their bar when there is no choice', async () => {
    const { fixture, tabs } = await open({ names: ['C'] });
    const bar = (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>('.core-tabs-bar')!;
    expect(bar.hidden).toBe(true);

    // `track name` keeps the component of C, while B is created later but stands before it.
    // Sorting moves C from index 0 to 1, and C has to stay selected.
    fixture.componentInstance.names = ['B', 'C'];
    fixture.changeDetectorRef.markForCheck();
    await vi.waitFor(() => expect(bar.hidden).toBe(false));
    expect(buttons(fixture)).toEqual(['B', 'C']);
    expect([tabs.selectedIndex, shown(fixture)]).toEqual([1, 'About C']);
  });

  it('show another one when the selected one goes', async () => {
    const { fixture } = await open({ start: 1 });
    for (const [change, expected] of [
      [{ names: ['A', 'C'] }, 'About C'],
      [{ disabled: 'C' }, 'About A'],
    ] as const) {
      // The changes add up: without B, the tabs A and C are left, and once C is disabled, only A
      // can be shown.
      Object.assign(fixture.componentInstance, change);
      fixture.changeDetectorRef.markForCheck();
      await vi.waitFor(() => expect(shown(fixture)).toBe(expected));
    }
  });

  it('wait for the page to be loaded', async () => {
    const { fixture, tabs } = await open({ loaded: false });
    const ready = vi.fn();
    void tabs.ready().then(ready);
    expect([buttons(fixture), shown(fixture)]).toEqual([[], undefined]);
    // Gives the callback a chance to run, in case the promise was resolved too early.
    await Promise.resolve();
    expect(ready).not.toHaveBeenCalled();

    fixture.componentInstance.loaded = true;
    fixture.changeDetectorRef.markForCheck();
    await tabs.ready();
    await fixture.whenStable();
    expect(shown(fixture)).toBe('About A');
  });

  // The count is how many buttons would fit, not how many there are: it is 9 on 1024 pixels, with
  // only three tabs. A width of 0 still has to give a usable number.
  it.each([
    [375, 100, 3],
    [600, 100, 5],
    [768, 110, 6],
    [1024, 100, 9],
    [320, 120, 2],
    [0, 100, 3],
  ])('on %i pixels, zoomed to %i percent, show %i buttons at once', async (width, zoom, count) => {
    const { tabs } = await open({ width }, zoom);
    await vi.waitFor(() => expect(tabs.maxSlides).toBe(count));
  });
});

describe('the back button', () => {
  // Plays the back button and tells whether the tabs passed it on by calling `next`. Listeners
  // register while the event is dispatched. The timeout lets the selection of a tab finish before
  // the result is checked.
  async function press(): Promise<boolean> {
    const next = vi.fn();
    const register = (priority: number, handler: (next: () => void) => void): void => {
      // the UI kit also listens to this event, with another priority
      if (priority === 40) handler(next);
    };
    document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
    await new Promise((resolve) => setTimeout(resolve));
    return next.mock.calls.length > 0;
  }

  // A is selected from the start, so choosing it first adds no step. After A, C, A the way back is
  // C and then A: a tab can occur twice in the history.
  it.each([
    ['ABC', 'BA'],
    ['ACA', 'CA'],
  ])('after %s leads to %s, and then away', async (chosen, back) => {
    const { tabs } = await open();
    tabs.ionViewDidEnter();
    for (const title of chosen) await tabs.selectByIndex('ABC'.indexOf(title));
    for (const title of back) {
      expect(await press()).toBe(false);
      expect(tabs.getSelected()?.title).toBe(title);
    }
    expect(await press()).toBe(true);

    tabs.ionViewDidLeave();
    await tabs.selectByIndex(1);
    // After leaving, `next` isn't called either, so `false` alone could also mean a step back.
    // Only the title shows that B has stayed.
    expect(await press()).toBe(false);
    expect(tabs.getSelected()?.title).toBe('B');
  });
});

it('the keyboard moves the focus with arrows and selects with Enter', async () => {
  const { fixture, tabs } = await open({ disabled: 'B' });
  const key = (name: string): void => {
    const target = document.activeElement!;
    for (const type of ['keydown', 'keyup'])
      target.dispatchEvent(new KeyboardEvent(type, { key: name, bubbles: true, cancelable: true }));
  };
  (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>('[role="tab"]')!.focus();
  // Without B, the bar has A and C, so going left from A wraps around to C. The arrow moves the
  // focus but not the selection.
  key('ArrowLeft');
  expect(document.activeElement?.textContent?.trim()).toBe('C');
  expect(tabs.getSelected()?.title).toBe('A');
  key('Enter');
  await fixture.whenStable();
  expect(tabs.getSelected()?.title).toBe('C');
});
