/*
 * Tests the context menu through the page, as a user meets it: entries are declared in a template,
 * the button is tapped, and the rows are read from the popover. The helpers look for rows in the
 * whole document, because the popover isn't inside the menu's element. An open popover would thus
 * be found by the next test as well, so each test ends with its popover closed. Changes to the
 * entries reach the button and the order after a pause of 250 ms, which is why the tests wait so
 * often.
 */
import { expect, test, vi } from 'vitest';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { showTemplate } from '@/testing/templates';
import { CoreContextMenuComponent } from './context-menu';

class Page {
  hidden = true;
  switched = false;
  clicked = vi.fn();
  closed = vi.fn();
  changed = vi.fn();
}

const button = (element: HTMLElement): HTMLElement =>
  element.querySelector<HTMLElement>('core-context-menu > ion-button')!;
/**
 * Matches the start of the role, so that rows with a role such as menuitemcheckbox count too.
 */
const rows = (): HTMLElement[] =>
  Array.from(document.querySelectorAll<HTMLElement>('ion-popover [role^="menuitem"]:not([hidden])'));
const texts = (): string[] => rows().map((row) => row.textContent.trim());

/**
 * Takes the first menu in the element, which in the test of merged menus is the one that receives
 * the entries. The second tap does nothing because showContextMenu sets `expanded` before it
 * awaits the popover.
 */
async function open(element: HTMLElement): Promise<void> {
  await vi.waitFor(() => expect(button(element).hidden).toBe(false));
  button(element).click();
  // a second tap must not open a second menu
  button(element).click();
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0));
}

async function closePopover(): Promise<void> {
  await document.querySelector('ion-popover')?.dismiss();
}

test('lists its actions by priority, once there is one to see', async () => {
  const fixture = showTemplate(
    `
    <core-context-menu>
      <core-context-menu-item content="c" [priority]="200" [hidden]="hidden"></core-context-menu-item>
      <core-context-menu-item content="none" [hidden]="hidden"></core-context-menu-item>
      <core-context-menu-item content="b" [priority]="300" [hidden]="hidden"></core-context-menu-item>
      <core-context-menu-item [content]="hidden ? 'not yet' : 'a'" [priority]="400" [hidden]="hidden"></core-context-menu-item>
    </core-context-menu>
  `,
    Page,
  );
  const element = fixture.nativeElement as HTMLElement;
  // Longer than the 250 ms pause, so the entries have been looked at once. Before that, the button
  // is hidden in any case, as `hideMenu` starts as true.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(button(element).hidden).toBe(true);

  fixture.componentInstance.hidden = false;
  fixture.changeDetectorRef.markForCheck();
  await open(element);
  // Sorted by 400, 300 and 200; the entry without a priority gets 1 in ngOnInit and comes last.
  expect(texts()).toEqual(['a', 'b', 'c', 'none']);
  // screen readers read what is shown
  expect(rows().map(({ ariaLabel }) => ariaLabel)).toEqual(texts());
  // the menu has a name for screen readers
  expect(Array.from(document.querySelectorAll('ion-popover'), ({ ariaLabel }) => !!ariaLabel)).toEqual([true]);

  // The first key goes to the popover itself, as no row has the focus yet. From index -1, down
  // gives 0 (a), then 1 (b); up gives 0 (a), then -1, which `at` reads as the last row (none). The
  // events must bubble, since the listener is on ion-popover.
  const focused = ['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp'].map((key) => {
    const focus = document.activeElement?.closest('ion-popover button') ?? document.querySelector('ion-popover')!;
    focus.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    return document.activeElement?.textContent.trim();
  });
  expect(focused).toEqual(['a', 'b', 'a', 'none']);
  await closePopover();
});

test('runs actions, and closes when they want it', async () => {
  const { componentInstance: page, nativeElement } = showTemplate(
    `
    <core-context-menu>
      <core-context-menu-item content="switch" iconAction="toggle" [priority]="4" [(toggle)]="switched" (toggleChange)="changed($event)"></core-context-menu-item>
      <core-context-menu-item content="busy" iconAction="spinner" [priority]="3" (action)="clicked('busy')"></core-context-menu-item>
      <core-context-menu-item content="stays" [priority]="2" [closeOnClick]="false" (action)="clicked($event)"></core-context-menu-item>
      <core-context-menu-item content="closes" href="https://a.example" (action)="clicked('closes')" (onClosed)="closed()"></core-context-menu-item>
    </core-context-menu>
  `,
    Page,
  );
  await open(nativeElement as HTMLElement);
  rows()
    .slice(0, 3)
    .forEach((row) => row.click());
  // The switch flips and leaves the menu open, having neither a link nor an onClosed listener. The
  // busy entry returns before it emits, so the one recorded call is from "stays", with the
  // function that closes the menu.
  expect([page.switched, page.changed.mock.calls]).toEqual([true, [[true]]]);
  expect(page.clicked.mock.calls).toEqual([[expect.any(Function)]]);
  expect(rows()).toHaveLength(4);

  rows()[3].click();
  expect(page.clicked).toHaveBeenLastCalledWith('closes');
  await vi.waitFor(() => expect(page.closed).toHaveBeenCalledTimes(1));
  await vi.waitFor(() => expect(rows()).toHaveLength(0));
});

test('shows the actions of a merged menu as long as they are wanted', async () => {
  const { nativeElement } = showTemplate(`
    <core-context-menu id="page"><core-context-menu-item content="page" [priority]="2"></core-context-menu-item></core-context-menu>
    <core-context-menu id="tab"><core-context-menu-item content="tab" [priority]="3"></core-context-menu-item></core-context-menu>
  `) as { nativeElement: HTMLElement };
  const [page, tab] = ['#page', '#tab'].map((id) =>
    CoreDirectivesRegistry.require(nativeElement.querySelector(id)!, CoreContextMenuComponent),
  );
  const list = async (): Promise<string[]> => {
    // The button may be visible already from an earlier round, so waiting for it doesn't prove
    // that the latest changes have been sorted in.
    await new Promise((resolve) => setTimeout(resolve, 300));
    await open(nativeElement);
    const found = texts();
    await closePopover();
    return found;
  };

  tab.mergeContextMenus(page);
  expect(await list()).toEqual(['tab', 'page']);
  expect(tab.hideMenu).toBe(true);
  // The tab's menu still remembers its moved entries, so "late" is noted there but kept from the
  // page's menu until restoreMergedItems hands over both.
  tab.removeMergedItems();
  tab.addItem({ content: 'late', priority: 9, hidden: false } as never); // a tab that isn't shown adds an entry
  expect(await list()).toEqual(['page']);
  tab.restoreMergedItems();
  expect(await list()).toEqual(['late', 'tab', 'page']);
});
