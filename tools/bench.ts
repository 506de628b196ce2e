// `npm run bench`: how long people wait, in the built app on a screen like a phone's. It judges nothing; it shows what a change costs.
// It takes some ten minutes, and a fifth of that with `npm run bench -- 1`.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, devices, type Page } from '@playwright/test';
import { startServer } from '../demo-site/server';
import type { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import type { CoreFilepoolProvider } from '@/core/services/filepool';
import type { CoreSitesProvider } from '@/core/services/sites';
import { FILE_PATH } from '@/protocol';
import { chromium as installed } from './chromium';
import { timePlainStart } from './plain-start';

const RUNS = Number(process.argv[2] ?? 5);
/** How much slower the processor is made, as phones are. */
const SPEEDS = [1, 4];
const READS = 10_000;
const COURSES = [
  { id: 2, title: 'A course with 20 activities', lastOpened: 'Arches near you' },
  { id: 6, title: 'A course with 500 activities', lastOpened: 'Ice, origin, part 10' },
];
/** Something to read in the first block, not only its frame. */
const DASHBOARD = 'page-core-courses-dashboard core-block :is(addon-block-timeline-events ion-item, core-empty-box)';
/** After so many starts, with the app in use for so many milliseconds each, the browser has kept the compiled scripts. */
const WARM_UPS = 3;
const USE = 15_000;
const DAYS = 3;
const WS_CACHE_TABLE = 'wscache';
const LARGE_FILE = '/1/bench/content/0/large.bin';
const MEGABYTES = 100;

interface Services {
  CoreCourseHelperProvider: CoreCourseHelperProvider;
  CoreFilepoolProvider: CoreFilepoolProvider;
  CoreSitesProvider: CoreSitesProvider;
}

/** A service of the running app. The build has no door for tools, but its modules can be imported once more, and classes keep their names. */
function find<Name extends keyof Services>(page: Page, name: Name) {
  return page.evaluateHandle(async (className): Promise<Services[Name]> => {
    for (const { name: address } of performance.getEntriesByType('resource')) {
      if (!/\/chunk-\w+\.js$/.test(address)) continue;
      const found = Object.values(await import(address) as object).find((value: unknown) =>
        typeof value === 'object' && value && Reflect.getPrototypeOf(value)?.constructor.name === className);
      if (found) return found as Services[Name];
    }
    throw new Error(`The app has no ${className}`);
  }, name);
}

const newFolder = (): Promise<string> => mkdtemp(path.join(tmpdir(), 'bench-'));

const waits = new Map<string, number[]>();

function note(title: string, wait: number): void {
  waits.set(title, [...waits.get(title) ?? [], wait]);
}

async function measure(title: string, work: () => Promise<unknown>): Promise<void> {
  const start = performance.now();
  await work();
  note(title, performance.now() - start);
}

/** Opens the browser with what it has stored, and with a processor that is slower than this one. */
async function openPage(folder: string, slowness: number): Promise<Page> {
  const context = await chromium.launchPersistentContext(folder, { ...installed, ...devices['Pixel 7'] });
  const page = await context.newPage();
  const button = page.getByRole('button', { name: 'Got it', exact: true });
  await page.addLocatorHandler(button, (tour) => tour.tap({ timeout: 2000 }).catch(() => undefined /* gone by itself */), { noWaitAfter: true });
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: slowness });
  await page.waitForTimeout(2000); // the browser itself is still starting
  return page;
}

async function startForTheFirstTime(slowness: number, url: string): Promise<void> {
  const folder = await newFolder();
  note('The very first start, to the first screen', await timePlainStart({ folder, url, slowness, selector: 'ion-button', text: 'I’m a learner' }));
  await rm(folder, { recursive: true });
}

async function logIn(page: Page, appUrl: string, siteUrl: string, username: string): Promise<void> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const field = (name: string) => page.getByRole('textbox', { name });
  await page.goto(appUrl);
  await button('I’m a learner').tap();
  await field('Your site’s address').fill(siteUrl);
  await button('Connect').tap();
  await field('Username').fill(username);
  await field('Password').fill('quince');
  await measure('Log-in to dashboard', async () => {
    await button('Log in').tap();
    await page.locator(DASHBOARD).first().waitFor();
  });
  // some seconds later the device has the whole app
  await page.waitForFunction(async () => !!await caches.match('/'), undefined, { polling: 500, timeout: 120_000 });
}

async function startDaily(folder: string, slowness: number, url: string): Promise<void> {
  const start = (use: number) => timePlainStart({ folder, url, slowness, selector: DASHBOARD, use });
  for (let i = 0; i < WARM_UPS; i++) await start(USE);
  for (let i = 0; i < DAYS; i++) note('The daily start, to the dashboard', await start(0));
}

async function openCourses(page: Page): Promise<void> {
  const courses = await find(page, 'CoreCourseHelperProvider');
  for (const { id, title, lastOpened } of COURSES) {
    const activity = page.locator('page-core-course-contents').getByText(lastOpened, { exact: true }).first();
    for (const state of ['first time', 'again']) {
      await measure(`${title}, ${state}`, async () => {
        await courses.evaluate((service, courseId) => service.getAndOpenCourse(courseId), id);
        await activity.waitFor();
      });
      await page.getByRole('button', { name: 'Back', exact: true }).tap();
      await activity.waitFor({ state: 'detached' });
    }
  }
}

async function readCache(page: Page): Promise<void> {
  const sites = await find(page, 'CoreSitesProvider');
  const read = (times: number) => sites.evaluate(async (service, [courseid, count]) => {
    const site = service.getRequiredCurrentSite();
    for (let i = 0; i < count; i++) await site.read('core_course_get_contents', { courseid }, { cacheKey: 'bench' });
  }, [1, times]);
  await read(1);
  await measure(`${READS} cached reads`, () => read(READS));
  await measure(`${READS} plain look-ups of the same record`, () => sites.evaluate(async (service, [table, count]) => {
    const db = service.getRequiredCurrentSite().getDb();
    const { id } = await db.getRecord<{ id: string }>(table, { key: 'bench' });
    for (let i = 0; i < count; i++) JSON.parse((await db.getRecord<{ data: string }>(table, { id })).data);
  }, [WS_CACHE_TABLE, READS] as const));
}

async function download(page: Page, siteUrl: string): Promise<void> {
  const sites = await find(page, 'CoreSitesProvider');
  const files = await find(page, 'CoreFilepoolProvider');
  const siteId = await sites.evaluate((service) => service.getCurrentSiteId());
  await measure(`A download of ${MEGABYTES} MB`, () => files.evaluate(
    (service, [account, url]) => service.downloadUrl(account, url), [siteId, siteUrl + FILE_PATH + LARGE_FILE],
  ));
}

const { url, site, server } = await startServer({ app: 'dist' });
site.courses.find(({ id }) => id === COURSES[0]!.id)!.students.push('busy');
site.files.add(LARGE_FILE, new Blob([new Uint8Array(MEGABYTES * 2 ** 20)]));
const results: Map<string, number[]>[] = [];
try {
  for (const slowness of SPEEDS) {
    waits.clear();
    for (let i = 0; i < RUNS; i++) {
      await startForTheFirstTime(slowness, url);
      const folder = await newFolder();
      let page = await openPage(folder, slowness);
      await logIn(page, url, site.url, 'busy');
      await page.context().close();
      await startDaily(folder, slowness, url);

      page = await openPage(folder, slowness);
      await page.goto(url);
      await page.locator(DASHBOARD).first().waitFor();
      await openCourses(page);
      await readCache(page);
      await download(page, site.url);
      await page.context().close();
      await rm(folder, { recursive: true });
    }
    results.push(new Map(waits));
  }
} finally {
  server.close();
  server.closeAllConnections();
}

const median = (times: number[]): string => Math.round(times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!).toString();
console.log(`${'Medians in ms, with a processor so many times slower:'.padEnd(54)}${SPEEDS.map((speed) => `${speed}`.padStart(8)).join('')}`);
for (const title of results[0]!.keys()) console.log(title.padEnd(54) + results.map((waited) => median(waited.get(title)!).padStart(8)).join(''));
