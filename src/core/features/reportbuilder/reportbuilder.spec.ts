/*
 * Tests the feature against a demo site, from the service and the list source up to the components
 * and the link handler. Most tests log in to the site first, then make it fail or change its
 * answers, and compare several values at once as an array. Pages and components are created
 * directly in an injection context, without their templates, so the tests call the lifecycle
 * methods themselves.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreReportBuilderReportsSource } from './classes/reports-source';
import { CoreReportBuilderReportDetailComponent } from './components/report-detail/report-detail';
import { CoreReportBuilderListPage } from './pages/list/list';
import { CoreReportBuilderLinkHandler } from './services/handlers/link';
import { CoreReportBuilder } from './services/reportbuilder';

const RETRIEVE = 'core_reportbuilder_retrieve_report';

// Availability needs three things together. The first two rows lie on either side of the version
// limit, 2022112799 being one too low. The third turns the advanced feature off, and the last
// disables the feature by name.
test.each([
  ['2022112799', '', 1, false],
  ['2022112800', '', 1, true],
  ['2022112800', '', 0, false],
  ['2022112800', 'CoreReportBuilderDelegate', 1, false],
])('version %s, disabled "%s", feature %i: available is %s', async (version, disabled, value, available) => {
  const { site } = await useLoggedInSite();
  site.setConfig({ tool_mobile_disabledfeatures: disabled });
  site.setInfo({ ...site.getInfo()!, version, advancedfeatures: [{ name: 'enablecustomreports', value }] });
  expect(await CoreReportBuilder.isEnabled()).toBe(available);
});

// Missing settings are read as an empty object, which gives false and 1. Only the number 1 turns
// the first title on, so the text "1" gives false. A column count of 0 stays 0, since the default
// replaces only null and undefined.
test.each([
  [undefined, false, 1],
  ['', false, 1],
  ['{"cardview_showfirsttitle":1,"cardview_visiblecolumns":3}', true, 3],
  ['{"cardview_showfirsttitle":"1","cardview_visiblecolumns":0}', false, 0],
])('reads the settings %s', async (settingsdata, cardviewShowFirstTitle, cardviewVisibleColumns) => {
  const { site } = await useLoggedInSite();
  // The extra property of the row must be gone from the result, as loadReport keeps only columns
  // and isExpanded, which becomes false when it is missing.
  vi.spyOn(site, 'read').mockResolvedValue({
    details: { settingsdata },
    data: { headers: [], rows: [{ columns: [1], other: 2 }] },
  });
  const { details, data } = await CoreReportBuilder.loadReport(1, 0, 20);
  expect([details.settingsdata, data.rows]).toEqual([
    { cardviewShowFirstTitle, cardviewVisibleColumns },
    [{ columns: [1], isExpanded: false }],
  ]);
});

test('lists all reports, the latest first', async () => {
  const { demoSite } = await useLoggedInSite('teacher');
  const source = new CoreReportBuilderReportsSource();
  while (!source.isCompleted()) await source.load();
  const times = source.getItems()!.map(({ timemodified }) => timemodified);
  // A copy is sorted, because sort works in place and would otherwise change times too, making the
  // comparison succeed whatever the order was.
  expect([times.length, demoSite.received.length, times]).toEqual([27, 3, [...times].sort((a, b) => b - a)]);
});

test('the list can be tried again when it could not be loaded', async () => {
  const { demoSite } = await useLoggedInSite('teacher');
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const page = TestBed.runInInjectionContext(() => new CoreReportBuilderListPage());
  // Only a call of this function is made to fail, so other requests are still answered.
  demoSite.failNext('nope', { functionName: 'core_reportbuilder_list_reports' });
  await page.ngAfterViewInit();
  expect([page.loaded, page.loadMoreError]).toEqual([false, true]);

  // resolve is passed as done, so this waits for the moment at which the page reports the end of
  // loading. As loaded is still false, the list is read from the beginning.
  await new Promise<void>((resolve) => void page.fetchMoreReports(resolve));
  expect([page.loaded, page.loadMoreError, page.reports.empty]).toEqual([true, false, false]);
  page.ngOnDestroy();
});

test('shows the rows page by page, and goes on after a failure', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const { demoSite } = await useLoggedInSite('teacher');
  const tell = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const report = TestBed.runInInjectionContext(() => new CoreReportBuilderReportDetailComponent());
  const total = demoSite.users.length;
  report.reportId = '1';
  await report.ngOnInit();
  // Logging the view is a request of its own beside the one for the rows, so the test waits until
  // the site has received it.
  await vi.waitUntil(() => demoSite.received.some(({ name }) => name === 'core_reportbuilder_view_report'));
  const rows = (): number | undefined => report.report?.data.rows.length;
  const loadMore = () => new Promise<void>((resolve) => void report.fetchMoreInfo(resolve));
  expect([rows(), report.source]).toEqual([20, 'system']);

  demoSite.failNext('nope', { functionName: RETRIEVE });
  await loadMore();
  // A failed page leaves the 20 rows in place and more can still be loaded, which lets the loop
  // below carry on.
  expect([rows(), report.errorLoadingRows, report.canLoadMoreRows, tell.mock.calls.length]).toEqual([
    20,
    true,
    true,
    1,
  ]);
  while (report.canLoadMoreRows) await loadMore();
  expect([rows(), report.errorLoadingRows]).toEqual([total, false]);

  report.toggleRow(0);
  expect(report.report?.data.rows[0].isExpanded).toBe(true);
  // Refreshing goes back to the first page, so 20 rows remain of all those loaded, and the row
  // opened above is closed again because the rows are built anew.
  await report.refreshReport();
  expect([rows(), report.canLoadMoreRows, report.report?.data.rows[0].isExpanded]).toEqual([20, true, false]);
});

// The id may follow other parameters, but the end of another name, as in courseid, doesn't count
// as one.
test.each([
  ['/reportbuilder/view.php?id=12', true],
  ['/reportbuilder/view.php?foo=1&id=12', true],
  ['/reportbuilder/view.php?courseid=5', false],
  ['/reportbuilder/index.php', false],
])('%s is a report: %s', (url, expected) => {
  expect(CoreReportBuilderLinkHandler.handles(url)).toBe(expected);
});
