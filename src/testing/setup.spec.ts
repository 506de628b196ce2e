/*
 * Checks that one test leaves the next in order. The tests form two pairs, in which the first
 * leaves something behind and the second looks at it, so their order matters.
 */
import { Component, NgModule, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreSites } from '@/core/services/sites';

/**
 * Carries the component from the first test to the second, which fails when run alone.
 */
let page: Type<unknown>;

/** Creates components during a test, as `import()` does when it loads a module. */
function loadModule(): Type<unknown> {
  @Component({ selector: 'test-greeting', template: 'Good morning', standalone: false })
  class GreetingComponent {}

  @Component({ template: '<test-greeting></test-greeting>', standalone: false })
  class PageComponent {}

  @NgModule({ declarations: [GreetingComponent, PageComponent] })
  class GreetingModule {}

  // A class is truthy, so this gives `PageComponent` while still using the module.
  return GreetingModule && PageComponent;
}

test('what one test has loaded', () => {
  page = loadModule();
  expect(page).toBeTruthy();
});

test('can be shown by the next', () => {
  const { nativeElement } = TestBed.createComponent(page);
  expect((nativeElement as HTMLElement).textContent).toBe('Good morning');
});

test('a clock that nobody sets going again', () => {
  vi.useFakeTimers();
  // Stays pending, as nothing moves the fake clock forward.
  setTimeout(() => CoreSites.isLoggedIn(), 1000);
  expect(vi.getTimerCount()).toBe(1);
});

test('takes the clock from no other', () => {
  expect(vi.isFakeTimers()).toBe(false);
});
