/*
 * Checks the collapsible footer in a laid-out page of 500 pixels with 2000 pixels of content. The
 * open function renders the page, waits until the bar follows the scroll, and returns helpers that
 * scroll and read the bar's current height from a style property of the content. The tests compare
 * that height during a scroll and after it has ended, and check what is left when bars are
 * removed.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreSharedModule } from '@/core/shared.module';

@Component({
  template: `<ion-content>
    <div style="height: 2000px"><input /></div>
    @if (shown) {
      <div collapsible-footer class="first" [appearOnBottom]="appearOnBottom" style="height: 48px">Next</div>
    }
    @if (second) {
      <div collapsible-footer class="second" style="height: 20px">Other</div>
    }
  </ion-content>`,
  styles: ':host { position: absolute; top: 0; display: block; width: 400px; height: 500px; }',
  imports: [CoreSharedModule],
})
class PageComponent {
  shown = true;
  second = false;
  appearOnBottom = false;
}

async function open(options: Partial<PageComponent> = {}) {
  const fixture = TestBed.createComponent(PageComponent);
  const element = fixture.nativeElement as HTMLElement;
  // Has to come before the first change detection, so that the bar starts with these values.
  Object.assign(fixture.componentInstance, options);
  fixture.autoDetectChanges();
  const bar = element.querySelector<HTMLElement>('.first')!;
  const content = element.querySelector('ion-content')!;
  const scrollElement = await content.getScrollElement();
  // The class alone is too early, as the bar gets it when measured. The directive turns on
  // scrollEvents just before it adds its listeners, in the same synchronous block.
  await vi.waitFor(() => expect([bar.classList.contains('is-active'), content.scrollEvents]).toEqual([true, true]));

  const height = (): string => content.style.getPropertyValue('--core-collapsible-footer-height');
  const scrollTo = async (top: number): Promise<string> => {
    // Listens before it scrolls. The directive's listener was added earlier and runs first, so the
    // height is already updated when this resolves.
    const scrolled = new Promise((resolve) => content.addEventListener('ionScroll', resolve, { once: true }));
    scrollElement.scrollTop = top;
    await scrolled;
    return height();
  };
  const rest = (): Promise<unknown> =>
    new Promise((resolve) => content.addEventListener('ionScrollEnd', resolve, { once: true }));
  return {
    fixture,
    bar,
    content,
    height,
    scrollTo,
    rest,
    bottom: scrollElement.scrollHeight - scrollElement.offsetHeight,
  };
}

it('the bar gives way to the scroll, and comes back with it', async () => {
  const { bar, height, scrollTo, rest } = await open();
  expect(height()).toBe('48px');
  // 48 - 30 = 18. That is less than half of 48, so the end of the scroll hides the bar.
  expect(await scrollTo(30)).toBe('18px');
  await rest();
  expect([height(), bar.className]).toEqual(['0px', expect.stringContaining('footer-collapsed')]);

  // The bar stays at 0 on the way down. Going up by 30 then gives 30px, which is more than half,
  // so it opens fully.
  await scrollTo(500);
  expect(await scrollTo(470)).toBe('30px');
  await rest();
  expect([height(), bar.className]).toEqual(['48px', expect.stringContaining('footer-expanded')]);
});

it.each([
  [true, '48px'],
  [false, '0px'],
])('the end of the page shows it when that is wanted (%s)', async (appearOnBottom, height) => {
  const { scrollTo, bottom } = await open({ appearOnBottom });
  // Hides the bar first, so that 48px can only come from reaching the end. One pixel short of it
  // still counts as the end.
  await scrollTo(1000);
  expect(await scrollTo(bottom - 1)).toBe(height);
});

it('the content has room for it as long as it is there', async () => {
  const { fixture, content } = await open();
  // The content already has a bar, so this one is measured but never becomes the owner of the
  // padding. Removing it must leave the padding and the class alone.
  fixture.componentInstance.second = true;
  fixture.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect(content.querySelector('.second')?.className).toContain('is-active'));
  const padding = (): string => content.style.getPropertyValue('--padding-bottom');
  expect(padding()).toContain('--core-collapsible-footer-max-height');

  fixture.componentInstance.second = false;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  expect(content.querySelector('.second')).toBeNull();
  expect(content.classList).toContain('has-collapsible-footer');

  fixture.componentInstance.shown = false;
  fixture.changeDetectorRef.markForCheck();
  await fixture.whenStable();
  expect([padding(), content.querySelector('.first')]).toEqual(['0px', null]);
  expect(content.classList).not.toContain('has-collapsible-footer');
});
