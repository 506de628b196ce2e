import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { CoreSharedModule } from '@/core/shared.module';
import type { CoreNavigationBarItem } from './types';

@Component({
  template: '<core-navigation-bar [items]="items" (action)="opened.push($event)"></core-navigation-bar>',
  imports: [CoreSharedModule],
})
class PageComponent {
  items: CoreNavigationBarItem<number>[] = [];
  opened: number[] = [];
}

const sequence = (length: number, current: number, ...disabled: number[]): CoreNavigationBarItem<number>[] =>
  Array.from({ length }, (_, index) => index + 1).map((item) => ({
    item,
    title: `Step ${item}`,
    current: item === current,
    enabled: !disabled.includes(item),
  }));

it.each([
  ['in the middle', sequence(5, 3, 4), '3 / 5', 2, 5],
  ['at the start', sequence(5, 1), '1 / 5', null, 2],
  ['before entries that cannot be opened', sequence(5, 3, 4, 5), '3 / 5', 2, null],
  ['with one entry', sequence(1, 1), undefined, null, null],
])('%s', async (_, items, position, previous, next) => {
  const fixture = TestBed.createComponent(PageComponent);
  const element = fixture.nativeElement as HTMLElement;
  fixture.componentInstance.items = items;
  fixture.autoDetectChanges();
  await fixture.whenStable();
  expect(element.querySelector('core-progress-bar')?.textContent?.trim()).toBe(position);

  // a second tap has no effect until the page has a new list
  for (const target of [previous, next]) {
    const button = element.querySelectorAll('ion-button')[target === previous ? 0 : 1];
    fixture.componentInstance.opened = [];
    button?.click();
    button?.click();
    expect(fixture.componentInstance.opened).toEqual(target ? [target] : []);
  }
});
