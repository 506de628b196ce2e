/*
 * Checks how the large title of a page turns into the small one in the header. PageComponent is
 * opened through the router, and its large title can be in the content, above it, or missing. The
 * open function stores the wanted options, navigates, and returns readers for the progress and the
 * state classes, and a scroll helper that waits for the end of the scroll. Progress is 0 for the
 * large title and 1 for the small one. Much of this settles later than the render or the scroll,
 * so the tests poll with vi.waitFor.
 */
import { Component } from '@angular/core';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { usePages } from '@/testing/pages';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';
import { COLLAPSIBLE_HEADER_UPDATED } from './collapsible-header';

/**
 * The instance that the router created last. Tests change its fields and then call markForCheck,
 * as Angular doesn't notice a plain assignment.
 */
let page: PageComponent;

/**
 * The large title is written once and placed above or inside the content. When isAbove is set,
 * hasTitle has no effect. The spinner needs isAsking and no title inside the content.
 */
@Component({
  template: ` <ion-header [collapsible]="collapsible" style="height: 50px"><h1 style="margin: 0">Small</h1></ion-header>
    <ng-template #large
      ><ion-item collapsible
        ><ion-label
          ><p>Course</p>
          <h1>{{ title }}</h1></ion-label
        ></ion-item
      ></ng-template
    >
    @if (isAbove) {
      <ng-container [ngTemplateOutlet]="large"></ng-container>
    }
    <ion-content>
      @if (hasTitle && !isAbove) {
        <ng-container [ngTemplateOutlet]="large"></ng-container>
      } @else if (isAsking) {
        <core-loading></core-loading>
      }
      <div [style.height.px]="height"></div>
    </ion-content>`,
  styles: ':host { position: absolute; display: flex; width: 400px; height: 500px; flex-direction: column; }',
  imports: [CoreSharedModule],
})
class PageComponent {
  collapsible = true;
  hasTitle = true;
  /** Whether the title is above the content, and doesn't scroll with it. */
  isAbove = false;
  isAsking = false;
  title = 'Large';
  /**
   * Height of the filler in pixels. It decides how far the page can scroll.
   */
  height = 2000;
  /**
   * The router creates the component, so the options can't be passed as inputs. The field defaults
   * are set before this body runs, so the options win over them.
   */
  constructor() {
    page = Object.assign(this, options);
  }
}

let options: Partial<PageComponent>, updates: boolean[];
beforeEach(() => {
  updates = [];
  // Listens before a page opens, so updates has the events of the whole test, in order.
  CoreEvents.on(COLLAPSIBLE_HEADER_UPDATED, ({ collapsed }) => updates.push(collapsed));
});

async function open(wanted: Partial<PageComponent> = {}) {
  // Must be set before navigating, because the constructor reads it.
  options = wanted;
  const app = usePages([{ path: '', component: PageComponent }]);
  await CoreNavigator.navigate('/');
  const element = (app.nativeElement as HTMLElement).querySelector<HTMLElement>('.collapsible-header-page')!;
  // A property that isn't set reads as an empty string, which Number turns into 0. A progress of 0
  // therefore doesn't prove that the header has started.
  const progress = (): number => Number(element.style.getPropertyValue('--collapsible-header-progress'));
  const has = (state: string): boolean => element.classList.contains(`collapsible-header-page-is-${state}`);
  const { scrollTo, getTop } = await scroller(element);
  return { app, element, progress, has, scrollTo, getTop };
}

async function scroller(element: HTMLElement) {
  const content = element.querySelector('ion-content')!;
  const scrollElement = await content.getScrollElement();
  const scrollTo = async (top: number): Promise<void> => {
    // Listens before the position changes. The position has to differ from the current one,
    // otherwise nothing scrolls and this never resolves.
    const ended = new Promise((resolve) => content.addEventListener('ionScrollEnd', resolve, { once: true }));
    scrollElement.scrollTop = top;
    await ended;
  };
  return { scrollTo, getTop: () => scrollElement.scrollTop };
}

it('the title shrinks with the scroll, and stops at one end', async () => {
  const { element, progress, has, scrollTo, getTop } = await open();
  await vi.waitFor(() => expect([has('active'), has('within-content')]).toEqual([true, true]));
  const titles = Array.from(element.querySelectorAll<HTMLElement>('ion-item h1'));
  // The page now has two large titles: the copy that floats comes first, then the one from the
  // template.
  const [floating, original] = titles;
  expect(titles.map((title) => title.textContent)).toEqual(['Large', 'Large']);
  // The way that the title has to travel up to the small one. With 60 pixels, stopping at 30 goes
  // back to 0, and stopping at 32 goes on to 60.
  const height =
    original.getBoundingClientRect().top - element.querySelector('ion-header h1')!.getBoundingClientRect().top;

  await scrollTo(Math.floor(height / 2));
  await vi.waitFor(() => expect([progress(), getTop()]).toEqual([0, 0]));
  await scrollTo(Math.floor(height / 2) + 2);
  await vi.waitFor(() => expect([progress(), Math.round(getTop())]).toEqual([1, Math.round(height)]));
  expect(floating.style.fontSize).toBe(getComputedStyle(element.querySelector('ion-header h1')!).fontSize);
  await scrollTo(1000);
  // Scrolling on with the small title shown must not send the event again, so the list still has
  // one entry.
  await scrollTo(1100);
  expect(updates).toEqual([true]);
  await scrollTo(0);
  expect(updates).toEqual([true, false]);
});

it('a title above the content stays while the app scrolls, and shrinks when the user scrolls on', async () => {
  const { element, progress, scrollTo, getTop } = await open({ isAbove: true });
  const content = element.querySelector('ion-content')!;
  // says nothing before the header follows the content
  await vi.waitFor(() => expect(element.style.getPropertyValue('--collapsible-header-progress')).toBe('0'));
  // The helper can't be used here, as it sets the position itself and this scroll has to go
  // through scrollWhileSettling.
  const ended = new Promise((resolve) => content.addEventListener('ionScrollEnd', resolve, { once: true }));
  scrollWhileSettling(content.querySelector('div')!, () => content.scrollToPoint(0, 300, 0));
  await ended;
  expect([progress(), getTop(), updates]).toEqual([0, 300, []]);
  await scrollTo(400); // as the browser does when something above has grown
  expect([progress(), updates]).toEqual([0, []]);
  // Stands for the user taking over. The move to 400 came without it and left the title large,
  // while the move to 500 shrinks it and keeps the position.
  content.dispatchEvent(new Event('touchstart'));
  await scrollTo(500);
  expect([progress(), getTop(), updates]).toEqual([1, 500, [true]]);
});

it('the title starts where the page has it, however large all is shown', async () => {
  document.documentElement.style.zoom = '120%';
  // The zoom is set on the document and would outlast the page. This resets it even when an
  // assertion fails.
  onTestFinished(() => {
    document.documentElement.style.zoom = '';
  });
  const { element, has } = await open();
  await vi.waitFor(() => expect(has('active')).toBe(true));
  const [floating, original] = Array.from(
    element.querySelectorAll<HTMLElement>('ion-item h1'),
    ({ offsetTop }) => offsetTop,
  );
  // With offsets of 20 and 80, for example, the floating title has to start at about 60.
  const top = parseFloat(element.style.getPropertyValue('--collapsible-header-floating-title-top'));
  expect(Math.abs(top - (original - floating))).toBeLessThan(2); // the browser rounds positions
});

it('a title that changes is shown anew', async () => {
  const { app, element, has } = await open();
  await vi.waitFor(() => expect(has('active')).toBe(true));
  page.title = 'Larger';
  app.changeDetectorRef.markForCheck();
  await vi.waitFor(() =>
    expect(Array.from(element.querySelectorAll('ion-item h1'), ({ textContent }) => textContent)).toEqual([
      'Larger',
      'Larger',
    ]),
  );
});

it('a page that is hardly higher than the screen keeps its title', async () => {
  // The header takes 50 of the 500 pixels, so 420 and the large title overflow the remaining 450
  // only a little. The position stays at 10 instead of being moved to one end.
  const { progress, has, scrollTo, getTop } = await open({ height: 420 });
  await vi.waitFor(() => expect(has('within-content')).toBe(true));
  await scrollTo(10);
  expect([has('frozen'), progress(), getTop()]).toEqual([true, 0, 10]);
});

it('the toolbar has the title when the page has no other, or is told so', async () => {
  // Keeps errors logged during this test out of the output. They aren't checked.
  vi.spyOn(console, 'error').mockReturnValue();
  const without = await open({ hasTitle: false });
  await vi.waitFor(() => expect([without.has('collapsed'), without.progress()]).toEqual([true, 1]));
  without.app.destroy();
});

it.each([true, false])('a title that comes late shrinks, too, with a spinner until then: %s', async (isAsking) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { app, has } = await open({ hasTitle: false, isAsking });
  // Without a spinner, the header settles for the small title. With one, it isn't collapsed yet.
  await vi.waitFor(() => expect(has('collapsed')).toBe(!isAsking));
  page.hasTitle = true;
  app.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect([has('active'), has('collapsed')]).toEqual([true, false]));
});

it('can be switched off and on', async () => {
  const { app, has, progress, scrollTo } = await open();
  await vi.waitFor(() => expect(has('within-content')).toBe(true));
  page.collapsible = false;
  app.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect([has('collapsed'), progress()]).toEqual([true, 1]));
  // While switched off, scrolling must not change the progress.
  await scrollTo(10);
  expect(progress()).toBe(1);
  // Back to the top before switching on, where a progress of 0 is the right state.
  await scrollTo(0);

  page.collapsible = true;
  app.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect([has('collapsed'), progress()]).toEqual([false, 0]));
});
