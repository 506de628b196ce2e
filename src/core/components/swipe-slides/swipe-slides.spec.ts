/*
 * Runs the slides with a real manager and the real Swiper library, inside a small page that
 * records both events in one list. A test changes `ids` and loads the source again to act as an
 * update of the items. It then compares three things that have to agree: the text of the slides,
 * the selected item of the manager, and the recorded events.
 */
import { Component, ViewChild } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreSwipeSlidesItemsManager } from '@/core/classes/items-management/swipe-slides-items-manager';
import { CoreSwipeSlidesItemsManagerSource } from '@/core/classes/items-management/swipe-slides-items-manager-source';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSwipeSlidesComponent } from './swipe-slides';
import type { CoreSwipeSlidesOptions } from './types';

class Source extends CoreSwipeSlidesItemsManagerSource<{ id: number }> {
  constructor(
    public ids: number[],
    initial?: number,
  ) {
    // The check is for `undefined`, so an id of 0 would still count as an initial item.
    super(initial === undefined ? undefined : { id: initial });
  }
  override getItemId({ id }: { id?: number }): number {
    return id!;
  }
  /**
   * Reads `ids` anew at each load, so new ids take effect with the next `load()`.
   */
  protected override async loadItems(): Promise<{ id: number }[]> {
    return this.ids.map((id) => ({ id }));
  }
}

@Component({
  template: `<core-swipe-slides
    [manager]="manager"
    [options]="options"
    (onWillChange)="events.push('will ' + $event.index)"
    (onDidChange)="events.push('did ' + $event.index)"
  >
    <ng-template let-item="item" let-active="active">{{ item.id }}{{ active ? '!' : '' }}</ng-template>
  </core-swipe-slides>`,
  imports: [CoreSharedModule],
})
class PageComponent {
  @ViewChild(CoreSwipeSlidesComponent) slides!: CoreSwipeSlidesComponent<{ id: number }>;
  manager!: CoreSwipeSlidesItemsManager<{ id: number }, Source>;
  /**
   * The short duration lets real transitions run, with their events, without slowing the tests.
   */
  options: CoreSwipeSlidesOptions = { speed: 10 };
  events: string[] = [];
}

/**
 * The manager has to be set before the first change detection, as the slides begin to follow the
 * source once they get it. Without items no slide can become active, so the wait is skipped then.
 */
async function open(source: Source, options: CoreSwipeSlidesOptions = {}): Promise<ComponentFixture<PageComponent>> {
  const fixture = TestBed.createComponent(PageComponent);
  const page = fixture.componentInstance;
  page.manager = new CoreSwipeSlidesItemsManager(source);
  page.options = { ...page.options, ...options };
  fixture.autoDetectChanges();
  await source.load();
  if (source.ids.length)
    await vi.waitFor(() =>
      expect((fixture.nativeElement as HTMLElement).querySelector('.swiper-slide-active')).not.toBeNull(),
    );
  return fixture;
}

/**
 * Joins the slides into one line, in which `!` marks an active one: `1 2 3! 4`.
 */
const text = (fixture: ComponentFixture<unknown>): string =>
  (fixture.nativeElement as HTMLElement).innerText.split(/\s+/).join(' ').trim();

it('starts at the initial item, or at the last one before the position asked for', async () => {
  const fixture = await open(new Source([1, 2, 3, 4], 3));
  // Item 3 has index 2. Both events come at once for the first slide, without a transition.
  expect([text(fixture), fixture.componentInstance.events]).toEqual(['1 2 3! 4', ['will 2', 'did 2']]);
  expect(fixture.componentInstance.manager.getSelectedItem()?.id).toBe(3);

  // There are four items, so position 10 is limited to index 3.
  const other = await open(new Source([1, 2, 3, 4]), { initialSlide: 10 });
  expect(other.componentInstance.events).toEqual(['will 3', 'did 3']);
});

it('tells of each change once, and selects the item', async () => {
  const fixture = await open(new Source([1, 2, 3]));
  const { slides, events, manager } = fixture.componentInstance;
  // No item has the id 7, so this must neither move the slides nor emit anything.
  await slides.slideToItem({ id: 7 });
  await slides.slideToItem({ id: 3 });
  await vi.waitFor(() => expect(events).toEqual(['will 0', 'did 0', 'will 2', 'did 2']));
  expect([text(fixture), manager.getSelectedItem()?.id]).toEqual(['1 2 3!', 3]);
  slides.slidePrev();
  await vi.waitFor(() => expect(events.slice(4)).toEqual(['will 1', 'did 1']));
});

it('stays at its item when others come before it', async () => {
  const source = new Source([5, 6], 6);
  const fixture = await open(source);
  const { events } = fixture.componentInstance;
  // Item 6 moves from index 1 to index 3.
  source.ids = [3, 4, 5, 6, 7];
  await source.load();
  await vi.waitFor(() => expect(text(fixture)).toBe('3 4 5 6! 7'));
  // The `!` comes from the component's own index and this class from the library, so both must
  // have followed the item.
  await vi.waitFor(() =>
    expect((fixture.nativeElement as HTMLElement).querySelector('.swiper-slide-active')?.textContent).toContain('6'),
  );
  // The index is another one, but the item is the same, so no further events may come.
  expect(events).toEqual(['will 1', 'did 1']);
});

it('shows another item when the selected one is gone', async () => {
  const source = new Source([1, 2, 3], 3);
  const fixture = await open(source);
  const { manager, events } = fixture.componentInstance;
  source.ids = [1, 2];
  await source.load();
  await vi.waitFor(() => expect(text(fixture)).toBe('1 2!'));
  // The first two events belong to the start at index 2. Item 3 is gone, and index 1 is now the
  // last one, so item 2 gets selected and announced.
  expect([manager.getSelectedItem()?.id, events.slice(2)]).toEqual([2, ['will 1', 'did 1']]);
});

it('shows nothing without items, until there are some', async () => {
  const source = new Source([]);
  const fixture = await open(source);
  const { events } = fixture.componentInstance;
  await vi.waitFor(() => expect(source.isLoaded()).toBe(true));
  await fixture.whenStable();
  expect([text(fixture), events]).toEqual(['', []]);

  // The empty list left the slides unstarted, so this load starts them at index 0 instead of
  // updating existing ones.
  source.ids = [1, 2];
  await source.load();
  await vi.waitFor(() => expect(text(fixture)).toBe('1! 2'));
  expect(events).toEqual(['will 0', 'did 0']);
});
