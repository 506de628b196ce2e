import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreViewerIframePage } from './iframe';

it.each<[unknown, boolean]>([
  ['no', false], [false, false], ['false', true], [undefined, true],
])('logs in by itself when told %s: %s', (autoLogin, expected) => {
  const params: Record<string, unknown> = { title: 'Library', url: 'https://library.example', autoLogin };
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'getRouteParam').mockImplementation((name) => params[name] as never);
  const page = TestBed.runInInjectionContext(() => new CoreViewerIframePage());
  page.ngOnInit();
  expect([page.title, page.url, page.autoLogin, page.host]).toEqual(['Library', 'https://library.example', expected, 'library.example']);
});

it.each(['javascript:alert(1)', 'data:text/html,x', 'java\nscript:alert(1)'])('does not show %s', (url) => {
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'getRouteParam').mockImplementation((name) => (name === 'url' ? url : undefined) as never);
  const page = TestBed.runInInjectionContext(() => new CoreViewerIframePage());
  page.ngOnInit();
  expect(page.url).toBeUndefined();
});
