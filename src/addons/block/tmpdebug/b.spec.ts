/*
 * Prints what Angular holds in the definition of the search box component, once in each of two
 * tests, between creating a page with the box and first drawing it. Nothing is asserted; the
 * console output is the result.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { test } from 'vitest';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreSearchBoxComponent } from '@/core/features/search/components/search-box/search-box';
import { useLoggedInSite } from '@/testing/demo-site';
import { SEARCH_HISTORY_SITE_SCHEMA } from '@/core/features/search/services/search-history-db';
@Component({ template: '<core-search-box></core-search-box>', imports: [CoreSearchComponentsModule] }) class Page {}
/**
 * The definition belongs to the class and not to an instance. Its lists may be arrays, functions
 * that return them, or empty, so functions are called first and missing lists passed through.
 */
const defs = (when: string) => { const d = (CoreSearchBoxComponent as any).ɵcmp; const ev = (x: any) => { const v = typeof x === 'function' ? x() : x; return v && v.map((p: any) => p?.name ?? p?.type?.name).join(); };
  console.log(when, 'pipes', ev(d.pipeDefs), 'dirs', (ev(d.directiveDefs) ?? '').length, 'tView', !!d.tView); };
test('two', async () => {
  await useLoggedInSite('student', { schemas: [SEARCH_HISTORY_SITE_SCHEMA] });
  const f = TestBed.createComponent(Page);
  defs('created');
  f.detectChanges();
});
test('three', async () => {
  await useLoggedInSite('student', { schemas: [SEARCH_HISTORY_SITE_SCHEMA] });
  const f = TestBed.createComponent(Page);
  defs('again');
  f.detectChanges();
});
