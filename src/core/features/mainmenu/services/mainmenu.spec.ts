/*
 * Tests how many tabs fit, which pages count as tabs, how entries appear during loading, and which
 * custom links are shown. The tests run the real menu service and delegate on a demo site, and
 * fake only the window size and the language. Handlers are registered first and then read by a new
 * login, so that order matters.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreLangProvider } from '@/core/services/lang';
import { CorePlatformService } from '@/core/services/platform';
import { CoreScreenService } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreMainMenu } from './mainmenu';
import { CoreMainMenuDelegate } from './mainmenu-delegate';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

/**
 * Can be called repeatedly in a test, as spying again on the same method reuses the spy. Tablets
 * are set apart from the width, since their bar is measured by height.
 */
function playWindow(width: number, height = 800, isTablet = false): void {
  const platform = TestBed.inject(CorePlatformService);
  vi.spyOn(platform, 'width').mockReturnValue(width);
  vi.spyOn(platform, 'height').mockReturnValue(height);
  vi.spyOn(TestBed.inject(CoreScreenService), 'isTablet', 'get').mockReturnValue(isTablet);
}

describe('the bar', () => {
  it('gives tabs to as many handlers as fit', () => {
    // One button takes 72 pixels and one is kept for "more". So 216 gives 3 - 1 = 2 and 143 gives
    // 1 - 1 = 0, raised to 1. A width of 1000 is limited to five buttons, which leaves 4, and 0
    // means unknown, which gives the default of 4.
    const widths = [143, 216, 320, 360, 1000, 0];
    const count = (): number[] =>
      widths.map((width) => {
        playWindow(width);
        return CoreMainMenu.getNumItems();
      });
    expect(count()).toEqual([1, 2, 3, 4, 4, 4]);
    // The height counts here: 1024 / 72 is 14 whole buttons, less one for "more".
    playWindow(768, 1024, true);
    expect(CoreMainMenu.getNumItems()).toBe(13);

    // With this feature disabled the size is ignored, on tablets as well.
    site.setConfig({ tool_mobile_disabledfeatures: 'NoDelegate_ResponsiveMainMenuItems' });
    expect(CoreMainMenu.getNumItems()).toBe(4);
    expect(count()).toEqual(widths.map(() => 4));
  });

  it('knows the first pages of its tabs', async () => {
    // Leaves room for two handlers beside "more".
    playWindow(216);
    const handler = (page: string, priority: number, onlyInMore = false) => ({
      name: page,
      priority,
      isEnabled: () => Promise.resolve(true),
      getDisplayData: () => ({ title: page, icon: '', page, onlyInMore }),
    });
    // By priority, "hidden" would come first, but it may not have a tab. "courses/list" and
    // "/absolute/page" take the two places, and "late" no longer fits.
    [handler('late', 1), handler('courses/list', 3), handler('hidden', 9, true), handler('/absolute/page', 2)].forEach(
      (item) => CoreMainMenuDelegate.registerHandler(item),
    );
    await CoreSites.login(site.getId());

    // A relative page is known by its first part only, so "courses" is a tab and "courses/list"
    // isn't. A page with a leading slash must match as a whole.
    const names = ['more', 'courses', 'courses/list', '/absolute/page', 'absolute', 'hidden', 'late'];
    const isTab = await Promise.all(names.map((name) => CoreMainMenu.isMainMenuTab(name)));
    expect(names.filter((_, index) => isTab[index])).toEqual(['more', 'courses', '/absolute/page']);
  });
});

it('shows what is known while a slow site is still asked about the rest', async () => {
  // Stays open until the test resolves it, which plays the slow site.
  const answer = new CorePromisedValue<boolean>();
  const handler = (name: string, priority: number, isEnabled: Promise<boolean>) => ({
    name,
    priority,
    isEnabled: () => isEnabled,
    getDisplayData: () => ({ title: name, icon: '', page: name }),
  });
  CoreMainMenuDelegate.registerHandler(handler('home', 2, answer));
  CoreMainMenuDelegate.registerHandler(handler('courses', 1, Promise.resolve(true)));
  let names: string[] = [];
  CoreMainMenuDelegate.getHandlersObservable().subscribe((handlers) => {
    names = handlers.map(({ name }) => name);
  });

  await CoreSites.login(site.getId());
  await vi.waitFor(() => expect(names).toEqual(['courses']));
  // The list is already visible, but it isn't final.
  expect(CoreMainMenuDelegate.areHandlersLoaded()).toBe(false);
  answer.resolve(true);
  await CoreMainMenuDelegate.getHandlersWhenLoaded();
  // "home" was found last and still goes first, because its priority is higher.
  expect(names).toEqual(['home', 'courses']);
});

describe('links of the site', () => {
  // Joins label and icon, so one comparison covers both.
  async function labelsIn(language: string): Promise<string[]> {
    vi.spyOn(TestBed.inject(CoreLangProvider), 'getCurrentLanguage').mockResolvedValue(language);
    return (await CoreMainMenu.getCustomMenuItems()).map(({ label, icon }) => `${label} ${icon}`);
  }

  it('come in the language of the user', async () => {
    // The three lines with "/h" and "app" form one entry with three texts. The line without a type
    // is skipped, and the spaces around "Video" are trimmed.
    site.setConfig({
      tool_mobile_custommenuitems: [
        `Help|${demoSite.url}/h|app|en`,
        `Ayuda|${demoSite.url}/h|app|es_only`,
        `Nur|${demoSite.url}/x|browser|de_only|fas-star`,
        `Video | ${demoSite.url}/v | embedded`,
        `no type|${demoSite.url}/z`,
        `Ajuda|${demoSite.url}/h|app|pt_BR`,
      ].join('\r\n'),
    });
    // There is no French text, so "Help" is used. "Nur" is missing, because "de_only" keeps it
    // from other languages.
    expect(await labelsIn('fr')).toEqual(['Help fa-link', 'Video fa-expand']);
    expect(await labelsIn('es')).toEqual(['Ayuda fa-link', 'Video fa-expand']);
    expect(await labelsIn('de')).toEqual(['Help fa-link', 'Nur fas-star', 'Video fa-expand']);
    // Matches "pt_BR", since the hyphen becomes an underscore and the codes of the lines are put
    // in lower case.
    expect(await labelsIn('pt-br')).toEqual(['Ajuda fa-link', 'Video fa-expand']);

    site.setConfig({ tool_mobile_custommenuitems: 'Hilfe|u|app|de\nAyuda|u|app|es' });
    // there is no text for all languages, so the first one is used
    expect(await labelsIn('fr')).toEqual(['Hilfe fa-link']);
  });

  it('are followed by those of the app, which tell the site about the device', async () => {
    // The second entry has neither a German nor an English label, so it is left out below.
    CoreConstants.CONFIG.customMainMenuItems = [
      { type: 'app', url: 'https://x.example?d=[[devicetype]]', label: { en: 'Shop', de: 'Laden' }, icon: 'fas-store' },
      { type: 'app', url: 'u', label: { es: 'Tienda' } },
    ];
    try {
      expect(await labelsIn('de')).toEqual(['Laden fas-store']);
      expect(await CoreMainMenu.getCustomMenuItems()).toMatchObject([{ url: 'https://x.example?d=Android' }]);
      expect(await labelsIn('fr')).toEqual(['Shop fas-store']);
    } finally {
      // The configuration is shared, so it must be restored even when an expectation fails.
      delete CoreConstants.CONFIG.customMainMenuItems;
    }
  });
});
