/*
 * Tests the parts of the search below the page: the stored history, the search field, the requests
 * with their results and filters, the paging, and the link handler. Most tests log in to a demo
 * site as a student and then call the services directly. Only the search field is rendered, inside
 * a small host component that records what it emits.
 */
import { Component, ViewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreCoursesProvider } from '@/core/features/courses/services/courses';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreSearchGlobalSearchResultsSource } from './classes/global-search-results-source';
import { CoreSearchComponentsModule } from './components/components.module';
import { CoreSearchBoxComponent } from './components/search-box/search-box';
import { CoreSearchGlobalSearch } from './services/global-search';
import { CoreSearchGlobalSearchLinkHandler } from './services/handlers/global-search-link';
import { CoreSearchHistory } from './services/search-history';
import { SEARCH_HISTORY_SITE_SCHEMA } from './services/search-history-db';

const AREA = 'CoreTag';
const FIELD = 'core-search-box input';
const useSite = () => useLoggedInSite('student', { schemas: [SEARCH_HISTORY_SITE_SCHEMA, USER_SITE_SCHEMA] });

test('remembers the last ten texts of each place', async () => {
  await useSite();
  // Only the date is faked, so timers that the database may need go on working.
  vi.useFakeTimers({ toFake: ['Date'] });
  const search = async (text: string, area = AREA): Promise<void> => {
    // Moves the clock by a millisecond, so that no two searches have the same time and their order
    // is certain.
    vi.setSystemTime(Date.now() + 1);
    await CoreSearchHistory.insertOrUpdateSearchText(area, text);
  };
  // The same text in another place must count separately; otherwise '0' would reach 3 below.
  await search('0', 'elsewhere');
  for (const text of '0123456789') await search(text);
  await search('0');
  // This is the eleventh different text. '0' was searched again and has moved up, so '1' is now
  // the oldest and drops out, which leaves 'new', '0', and '9' down to '2'.
  await search('new');

  const history = await CoreSearchHistory.getSearchHistory(AREA);
  expect(history.map(({ searchedtext }) => searchedtext).join()).toBe('new,0,9,8,7,6,5,4,3,2');
  expect([history[1].times, history[2].times]).toEqual([2, 1]);
  expect(await CoreSearchHistory.getSearchHistory('elsewhere')).toHaveLength(1);
  vi.useRealTimers();
});

/**
 * Hosts the field next to another input that can take the focus. Searches and clearing go into one
 * list, where an empty text stands for clearing. 'Bri' has just the three characters that a search
 * needs by default.
 */
@Component({
  template: `<core-search-box
      searchArea="${AREA}"
      initialSearch="Bri"
      (onSubmit)="submitted.push($event)"
      (onClear)="submitted.push('')"
    ></core-search-box
    ><input id="other" />`,
  imports: [CoreSearchComponentsModule],
})
class Page {
  @ViewChild(CoreSearchBoxComponent) box!: CoreSearchBoxComponent;
  submitted: string[] = [];
}

test('the box searches, offers what was searched before, and is cleared', async () => {
  await useSite();
  await CoreSearchHistory.insertOrUpdateSearchText(AREA, 'arch');
  const fixture = TestBed.createComponent(Page);
  const element = fixture.nativeElement as HTMLElement;
  fixture.autoDetectChanges();
  // Elements can get the focus only when they are part of the document.
  document.body.append(element);
  const find = <T extends HTMLElement>(selector: string): T => element.querySelector<T>(selector)!;
  const { submitted, box } = fixture.componentInstance;
  // The list stays in the page and is only hidden, so its attribute is checked and not its
  // presence.
  const isOffered = (): boolean => !find('.core-search-history').hidden;
  const submit = (): boolean => find('form').dispatchEvent(new Event('submit', { cancelable: true }));
  // The history is loaded without ngOnInit waiting for it, so the stored text has to arrive first.
  await vi.waitUntil(() => box.history.length === 1 && !!find(FIELD));
  expect(isOffered()).toBe(false);
  const ended = vi.fn();
  CoreEvents.on(CoreEvents.FORM_ACTION, ended);

  find(FIELD).focus();
  await vi.waitUntil(isOffered);
  submit();
  expect(submitted).toEqual(['Bri']);
  // a dialog that comes now would give the focus back, and open the list again
  expect(document.activeElement).not.toBe(find(FIELD));
  expect(ended).toHaveBeenCalledWith(expect.objectContaining({ action: 'submit', online: false, form: find('form') }));
  // The search is emitted as typed, 'Bri', but stored in lower case, and the newest text comes
  // first.
  await expect.poll(() => box.history.map(({ searchedtext }) => searchedtext)).toEqual(['bri', 'arch']);
  expect(isOffered()).toBe(false);

  // The second click does nothing, because 'arch' is already the last search. 'ab' is shorter than
  // three characters, so submitting it emits nothing either.
  box.historyClicked('arch');
  box.historyClicked('arch');
  box.searchText = 'ab';
  submit();
  expect(submitted).toEqual(['Bri', 'arch']);
  box.clearForm();
  expect([box.searchText, box.searched, submitted.at(-1)]).toEqual(['', '', '']);

  // Moving the focus out of the form hides the list, but only after a tick, when the newly focused
  // element is known.
  box.focusField();
  find(FIELD).focus();
  find('#other').focus();
  await vi.waitUntil(() => !box.historyShown);
  element.remove();
});

/**
 * Reads the last request received, so the search must be the latest one when this is called.
 */
const filtersOf = ({ received }: { received: { params: Record<string, unknown> }[] }): unknown =>
  received.at(-1)?.params['filters'];

test("finds courses, people and activities, also when one of them can't be read", async () => {
  const { demoSite } = await useSite();
  const { results, total, canLoadMore } = await CoreSearchGlobalSearch.getResults('bridge', {}, 0);
  // A page has ten results. Up to that total everything comes at once, and with 11 or more there
  // is another page to load; the check holds for both.
  expect([results.length === total, canLoadMore]).toEqual([total <= 10, total > 10]);
  expect(results[0].course?.shortname).toBe('BRIDGES');
  const forum = results.find(({ module }) => module?.name === 'forum');
  expect(forum).toMatchObject({
    title: 'Your bridge',
    context: { courseName: 'Bridges and how they stand' },
    module: { area: 'activity' },
  });
  expect((await CoreSearchGlobalSearch.getResults('mei', {}, 0)).results[0].user?.fullname).toBe('Mei Lin');

  // Without its course data, the result still has to appear, with just the id, title, link and
  // content.
  vi.spyOn(TestBed.inject(CoreCoursesProvider), 'getCourseByField').mockRejectedValue(new Error('Gone'));
  vi.spyOn(console, 'warn').mockReturnValue();
  const [unreadable] = (await CoreSearchGlobalSearch.getResults('bridge', { courseIds: [2] }, 0)).results;
  expect(unreadable).toEqual({
    id: 2,
    title: 'Bridges and how they stand',
    url: `${demoSite.url}/course/view.php?id=2`,
    content: expect.any(String) as string,
  });
});

// Categories are turned into the areas they contain. If areas are given too, only those in both
// remain: users and courses, combined with courses and pages, leave 'core_course-course'. With
// nothing in common, an empty list is sent, as leaving it out would lift the limit. An empty list
// of courses, in contrast, sends no filters at all.
test.each([
  [
    { courseIds: [2], contextIds: [8] },
    { courseids: ['2'], contextids: ['8'] },
  ],
  [{ searchAreaCategoryIds: ['core-users'] }, { areaids: ['core_user-user'] }],
  [
    {
      searchAreaCategoryIds: ['core-users', 'core-courses'],
      searchAreaIds: ['core_course-course', 'mod_page-activity'],
    },
    { areaids: ['core_course-course'] },
  ],
  [{ searchAreaCategoryIds: ['core-users'], searchAreaIds: ['mod_page-activity'] }, { areaids: [] }],
  [{ courseIds: [] }, undefined],
])('sends the filters %j as %j', async (filters, sent) => {
  const { demoSite } = await useSite();
  await CoreSearchGlobalSearch.getResults('x', filters, 0);
  expect(filtersOf(demoSite)).toEqual(sent);
});

test('loads page after page', async () => {
  await useSite();
  const source = new CoreSearchGlobalSearchResultsSource('', {});
  expect([source.hasEmptyQuery(), source.isEmpty(), source.isLoaded()]).toEqual([true, true, false]);
  // A new query or new filters make the source dirty until it is loaded again.
  source.setQuery('a');
  source.setFilters({ courseIds: [2] });
  expect(source.isDirty()).toBe(true);
  await source.reload();
  expect([source.getItems()?.length, source.isCompleted(), source.isDirty()]).toEqual([10, false, false]);
  await source.load();
  expect(source.getItems()!.length).toBeGreaterThan(10);
  // As many different links as items means that the second page was added without repeating the
  // first.
  expect(new Set(source.getItems()!.map(({ url }) => url)).size).toBe(source.getItems()!.length);
});

// The search needs both: the site has the feature switched on, and its name is not among the
// disabled ones.
test.each([
  ['NoDelegate_GlobalSearch', 1, false],
  ['', 0, false],
  ['', 1, true],
])('disabled "%s", feature %i: available is %s', async (disabled, value, available) => {
  const { site } = await useSite();
  site.setConfig({ tool_mobile_disabledfeatures: disabled });
  site.setInfo({ ...site.getInfo()!, advancedfeatures: [{ name: 'enableglobalsearch', value }] });
  expect(await CoreSearchGlobalSearch.isEnabled()).toBe(available);
});

// The parameter q of the link becomes query, which the search page reads. Navigation is replaced,
// so only its arguments are checked.
test('opens links to the search page of a site', async () => {
  const { site } = await useSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  expect(CoreSearchGlobalSearchLinkHandler.handles('/search/index.php?q=R%26D')).toBe(true);
  const [{ action }] = CoreSearchGlobalSearchLinkHandler.getActions([site.getId()], '', { q: 'R&D' });
  await action(site.getId());
  expect(navigate).toHaveBeenCalledWith('search', {
    siteId: site.getId(),
    preferCurrentTab: false,
    params: { query: 'R&D' },
  });
});
