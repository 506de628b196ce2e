/*
 * Checks that scanned text goes to the right service. The scanner and the possible targets are
 * mocked, so only the page's own choice is tested.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreCustomURLSchemesProvider } from '@/core/services/custom-url-schemes';
import { CoreSitesProvider } from '@/core/services/sites';
import { CoreTextUtilsProvider } from '@/core/services/text-utils';
import { CoreUtilsProvider } from '@/core/services/utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreMainMenuMorePage } from './more';

beforeEach(async () => {
  await useLoggedInSite();
});

// The links differ in one detail each: "AB" is long enough for a scheme and "a" is not, "mailto:"
// lacks the slashes, and a space turns a URL into plain text.
it.each<[string, 'app' | 'link' | 'text' | 'nothing']>([
  ['didavivirevad://https://school.example', 'app'],
  ['https://school.example/course/view.php?id=7', 'link'],
  ['AB://c', 'link'],
  ['a://c', 'text'],
  ['mailto:somebody@school.example', 'text'],
  ['https://school.example is down', 'text'],
  ['', 'nothing'],
])('opens a scanned "%s" as %s', async (text, kind) => {
  vi.spyOn(TestBed.inject(CoreUtilsProvider), 'scanQR').mockResolvedValue(text);
  const ways = {
    app: vi.spyOn(TestBed.inject(CoreCustomURLSchemesProvider), 'handleCustomURL').mockResolvedValue(),
    link: vi.spyOn(TestBed.inject(CoreSitesProvider), 'visitLink').mockResolvedValue(),
    text: vi.spyOn(TestBed.inject(CoreTextUtilsProvider), 'viewText').mockResolvedValue(),
  };
  // No template is rendered and ngOnInit doesn't run, as scanning needs neither.
  const page = TestBed.runInInjectionContext(() => new CoreMainMenuMorePage());
  await page.scanQR();
  page.ngOnDestroy();
  // Comparing the full list of used ways also fails when a second one is called.
  expect(
    Object.entries(ways)
      .filter(([, way]) => way.mock.calls.length)
      .map(([name]) => name),
  ).toEqual(kind === 'nothing' ? [] : [kind]);
});
