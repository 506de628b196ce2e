/*
 * Takes a dynamic component through its life in one page: fallback content, a created component,
 * new data, method calls and removal. The steps build on each other, as each changes the same page
 * object and waits for the text that follows from it.
 */
import { Component, Input, type OnChanges, type SimpleChanges, type Type } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { showTemplate } from '@/testing/templates';

@Component({ template: 'Hello {{ name }}' })
class GreetingComponent implements OnChanges {
  @Input() name = '';
  changes = vi.fn();
  refresh = (how: string): string => `${how} ${this.name}`;

  ngOnChanges(changes: SimpleChanges): void {
    this.changes(
      Object.entries(changes).map(([key, { previousValue, currentValue }]) => [key, previousValue, currentValue]),
    );
  }
}

class Page {
  component?: Type<GreetingComponent>;
  data = { name: 'Ada' };
}

test('shows the component that is chosen, with its data', async () => {
  const fixture = showTemplate(
    '<core-dynamic-component #host [component]="component" [data]="data">Nothing yet</core-dynamic-component>',
    Page,
  );
  const element = fixture.nativeElement as HTMLElement;
  const page = fixture.componentInstance;
  // Changes the page and waits for the text. Waiting is needed because the component is created in
  // a microtask, after the view was checked.
  const expectAfter = async (changes: Partial<Page>, text: string): Promise<void> => {
    Object.assign(page, changes);
    fixture.changeDetectorRef.markForCheck();
    await vi.waitFor(() => expect(element.textContent.trim()).toBe(text));
  };
  await expectAfter({}, 'Nothing yet');
  await expectAfter({ component: GreetingComponent }, 'Hello Ada');

  await expectAfter({ data: { name: 'Grace' } }, 'Hello Grace');
  const dynamic = fixture.debugElement.query((child) => child.name === 'core-dynamic-component').componentInstance as {
    instance: GreetingComponent;
    callComponentMethod(name: string, ...params: unknown[]): unknown;
  };
  // Inputs are assigned directly here, so Angular doesn't report them. The host calls ngOnChanges
  // itself, with the old and the new value.
  expect(dynamic.instance.changes).toHaveBeenLastCalledWith([['name', 'Ada', 'Grace']]);
  // A name without a method gives undefined instead of throwing.
  expect([dynamic.callComponentMethod('refresh', 'Bye'), dynamic.callComponentMethod('missing')]).toEqual([
    'Bye Grace',
    undefined,
  ]);

  // Without a class the view is cleared, and the fallback content returns.
  await expectAfter({ component: undefined }, 'Nothing yet');
});
