import { Component, type Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { CoreSharedModule } from '@/core/shared.module';

/** Shows a template on the page of the test, in the same way as a page of the app. */
export function showTemplate<T extends object>(
  template: string,
  context: Type<T> = class {} as Type<T>,
): ComponentFixture<T> {
  const component = Component({ template, imports: [CoreSharedModule] })(
    class extends (context as new () => object) {},
  ) as Type<T>;
  const fixture = TestBed.createComponent(component);
  fixture.autoDetectChanges();
  return fixture;
}
