// `npm run bench` measures how long users have to wait, with the built app on a screen like that of a phone. There are
// no limits that could be exceeded. It is for comparing the times before and after a change. It takes about ten
// minutes, and two with `npm run bench -- 1`. `tsx tools/bench.ts 1 4 old/dist dist` compares two builds in turns, with
// a processor that is slowed down by the factor 4.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium, devices, type Page } from '@playwright/test';
import { type DemoServer, startServer } from '../demo-site/server';
import type { DemoSite } from '../demo-site/site';
import type { CoreCourseProvider } from '@/core/features/course/services/course';
import type { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import type { CoreFilepoolProvider } from '@/core/services/filepool';
import type { CoreSitesProvider } from '@/core/services/sites';
import { FILE_PATH } from '@/protocol';
import { chromium as installed } from './chromium';
import { playDay, timePlainStart } from './plain-start';

const [runs = '5', speeds = '1,4', ...apps] = process.argv.slice(2);
const RUNS = Number(runs);
/** By how much the processor is slowed down, to simulate phones. */
const SPEEDS = speeds.split(',').map(Number);
if (!apps.length) apps.push('dist');
/** How long an answer takes with a mobile connection, in milliseconds. */
const LATENCY = 100;
const SLOW_LINE = `, line with ${LATENCY} ms`;
const READS = 10_000;
const COURSES = [
  { id: 2, title: 'A course with 20 activities', lastOpened: 'Arches near you' },
  { id: 6, title: 'A course with 500 activities', lastOpened: 'Ice, origin, part 10' },
];
/**
 * Activities of the second course, and a text that is shown when each one is open. `other` is the id of another
 * activity of the same type, for a second measurement.
 */
const ACTIVITIES = [
  { title: 'A page', id: 6000, other: 6015, text: 'Last modified' },
  { title: 'A forum', id: 6004, other: 6013, text: 'New discussion' },
  { title: 'A quiz', id: 6002, other: 6011, text: 'Grading method' },
  { title: 'An assignment', id: 6005, other: 6014, text: 'Your submission' },
];
/** Content of the first block. Its frame alone doesn't count. */
const DASHBOARD = 'page-core-courses-dashboard core-block :is(addon-block-timeline-events ion-item, core-empty-box)';
/**
 * The browser only keeps compiled scripts after the app was started several times and used for a while. These are the
 * number of starts, and the time of use for each in milliseconds.
 */
const WARM_UPS = 3;
const USE = 15_000;
const DAYS = 3;
/** The measured starts are one day after the last of those. */
const TODAY = WARM_UPS + 1;
/** How long users look at a course before they open an activity, in milliseconds. */
const READING = 3000;
/** In milliseconds. */
const PATIENCE = 120_000;
const WS_CACHE_TABLE = 'wscache';
const LARGE_FILE = '/1/bench/content/0/large.bin';
const MEGABYTES = 100;

interface Services {
  CoreCourseHelperProvider: CoreCourseHelperProvider;
  CoreCourseProvider: CoreCourseProvider;
  CoreFilepoolProvider: CoreFilepoolProvider;
  CoreSitesProvider: CoreSitesProvider;
}

/**
 * A service of the running app. The build has no access for tools. But its modules can be imported again, and classes
 * have their original names there.
 */
function find<Name extends keyof Services>(page: Page, name: Name) {
  return page.evaluateHandle(async (className): Promise<Services[Name]> => {
    for (const { name: address } of performance.getEntriesByType('resource')) {
      if (!/\/chunk-\w+\.js$/.test(address)) continue;
      const found = Object.values((await import(address)) as object).find(
        (value: unknown) =>
          typeof value === 'object' && value && Reflect.getPrototypeOf(value)?.constructor.name === className,
      );
      if (found) return found as Services[Name];
    }
    throw new Error(`The app has no ${className}`);
  }, name);
}

const newFolder = (): Promise<string> => mkdtemp(path.join(tmpdir(), 'bench-'));

/** The measured times by title, and then by column of the table. */
const waits = new Map<string, Map<string, number[]>>();
let column = '';

function note(title: string, wait: number): void {
  const row = waits.get(title) ?? new Map<string, number[]>();
  waits.set(title, row.set(column, [...(row.get(column) ?? []), wait]));
}

async function measure(title: string, work: () => Promise<unknown>): Promise<void> {
  const start = performance.now();
  await work();
  note(title, performance.now() - start);
}

/** Opens the browser with the data that it has stored in a folder, and with a slower processor. */
async function openPage(folder: string, slowness: number, day = 0): Promise<Page> {
  const context = await chromium.launchPersistentContext(folder, { ...installed, ...devices['Pixel 7'] });
  await context.addInitScript({ content: playDay(day) });
  context.setDefaultTimeout(PATIENCE);
  const page = await context.newPage();
  const button = page.getByRole('button', { name: 'Got it', exact: true });
  await page.addLocatorHandler(
    button,
    (tour) => tour.tap({ timeout: 2000 }).catch(() => undefined /* gone by itself */),
    { noWaitAfter: true },
  );
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: slowness });
  // the browser needs some time for its own start
  await page.waitForTimeout(2000);
  return page;
}

async function startForTheFirstTime(slowness: number, url: string): Promise<void> {
  const folder = await newFolder();
  note(
    'The very first start, to the first screen',
    await timePlainStart({ folder, url, slowness, selector: 'ion-button', text: 'I’m a learner' }),
  );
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
  // waits until all files of the app are stored on the device
  await page.waitForFunction(async () => !!(await caches.match('/')), undefined, { polling: 500 });
}

/** Starts the app as if it were another day, so that all stored answers of the site are outdated. */
function startOn(day: number, { server: { url }, folder, slowness }: Profile, use = 0): Promise<number> {
  return timePlainStart({ folder, url, slowness, selector: DASHBOARD, use, day });
}

async function warmUp(profile: Profile): Promise<void> {
  for (let day = 1; day <= WARM_UPS; day++) await startOn(day, profile, USE);
}

async function startDaily(profile: Profile): Promise<void> {
  const { site } = profile.server;
  const title = 'The daily start, to the dashboard';
  for (let i = 0; i < DAYS; i++) note(title, await startOn(TODAY, profile));
  site.delay = LATENCY;
  for (let i = 0; i < DAYS; i++) note(title + SLOW_LINE, await startOn(TODAY, profile));
  site.delay = 0;
}

async function goBack(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Back', exact: true }).tap();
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
      await goBack(page);
      await activity.waitFor({ state: 'detached' });
    }
  }
}

async function openActivities(page: Page, site: DemoSite): Promise<void> {
  const [helper, courses] = [await find(page, 'CoreCourseHelperProvider'), await find(page, 'CoreCourseProvider')];
  const courseId = COURSES[1]!.id;
  const open = async (title: string, id: number, text: string): Promise<void> => {
    const module = await courses.evaluateHandle((service, [cmId, course]) => service.getModule(cmId, course), [
      id,
      courseId,
    ] as const);
    const shown = page.locator('.ion-page:not(.ion-page-hidden)').getByText(text).first();
    await measure(title, async () => {
      // does the same as a tap on the activity
      await helper.evaluate((service, [row, course]) => void service.openModule(row, course), [
        module,
        courseId,
      ] as const);
      await shown.waitFor();
    });
    await goBack(page);
    await shown.waitFor({ state: 'detached' });
  };
  await helper.evaluate((service, id) => service.getAndOpenCourse(id), courseId);
  await page.waitForTimeout(READING);
  for (const { title, id, text } of ACTIVITIES) {
    await open(`${title}, first time`, id, text);
    await open(`${title}, again`, id, text);
  }
  site.delay = LATENCY;
  for (const { title, other, text } of ACTIVITIES) await open(`${title}, first time${SLOW_LINE}`, other, text);
  site.delay = 0;
}

async function readCache(page: Page): Promise<void> {
  const sites = await find(page, 'CoreSitesProvider');
  const read = (times: number) =>
    sites.evaluate(
      async (service, [courseid, count]) => {
        const site = service.getRequiredCurrentSite();
        for (let i = 0; i < count; i++)
          await site.read('core_course_get_contents', { courseid }, { cacheKey: 'bench' });
      },
      [1, times],
    );
  await read(1);
  await measure(`${READS} cached reads`, () => read(READS));
  await measure(`${READS} plain look-ups of the same record`, () =>
    sites.evaluate(
      async (service, [table, count]) => {
        const db = service.getRequiredCurrentSite().getDb();
        const { id } = await db.getRecord<{ id: string }>(table, { key: 'bench' });
        for (let i = 0; i < count; i++) JSON.parse((await db.getRecord<{ data: string }>(table, { id })).data);
      },
      [WS_CACHE_TABLE, READS] as const,
    ),
  );
}

async function download(page: Page, siteUrl: string): Promise<void> {
  const sites = await find(page, 'CoreSitesProvider');
  const files = await find(page, 'CoreFilepoolProvider');
  const siteId = await sites.evaluate((service) => service.getCurrentSiteId());
  await measure(`A download of ${MEGABYTES} MB`, () =>
    files.evaluate(
      (service, [account, url]) => service.downloadUrl(account, url),
      [siteId, siteUrl + FILE_PATH + LARGE_FILE],
    ),
  );
}

/** A browser profile in which a user is logged in to the app. */
interface Profile {
  server: DemoServer;
  /** Folder for the data of the browser. */
  folder: string;
  slowness: number;
}

async function measureLogIn(server: DemoServer, slowness: number): Promise<Profile> {
  await startForTheFirstTime(slowness, server.url);
  const folder = await newFolder();
  const page = await openPage(folder, slowness);
  await logIn(page, server.url, server.site.url, 'busy');
  await page.context().close();
  return { server, folder, slowness };
}

async function measureUse(profile: Profile): Promise<void> {
  const {
    server: { url, site },
    folder,
    slowness,
  } = profile;
  await startDaily(profile);
  const page = await openPage(folder, slowness, TODAY);
  await page.goto(url);
  await page.locator(DASHBOARD).first().waitFor();
  await openCourses(page);
  await openActivities(page, site);
  await readCache(page);
  await download(page, site.url);
  await page.context().close();
  await rm(folder, { recursive: true });
}

const servers = await Promise.all(
  apps.map(async (app) => {
    const server = await startServer({ app });
    server.site.courses.find(({ id }) => id === COURSES[0]!.id)!.students.push('busy');
    server.site.files.add(LARGE_FILE, new Blob([new Uint8Array(MEGABYTES * 2 ** 20)]));
    return server;
  }),
);
const nameColumn = (speed: number, app: string): string => (apps.length > 1 ? `${speed}: ${app}` : `${speed}`);
try {
  for (let i = 0; i < RUNS; i++) {
    for (const speed of SPEEDS) {
      const profiles: Profile[] = [];
      for (const [index, app] of apps.entries()) {
        column = nameColumn(speed, app);
        profiles.push(await measureLogIn(servers[index]!, speed));
      }
      await Promise.all(profiles.map(warmUp));
      for (const [index, app] of apps.entries()) {
        column = nameColumn(speed, app);
        await measureUse(profiles[index]!);
      }
    }
  }
} finally {
  for (const { server } of servers) {
    server.close();
    server.closeAllConnections();
  }
}

const median = (times: number[]): string =>
  Math.round(times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!).toString();
const columns = SPEEDS.flatMap((speed) => apps.map((app) => nameColumn(speed, app)));
const width = Math.max(8, ...columns.map((name) => name.length + 2));
const print = (title: string, cells: string[]): void =>
  console.log(title.padEnd(56) + cells.map((cell) => cell.padStart(width)).join(''));
print('Medians in ms, with a processor so many times slower:', columns);
for (const [title, row] of waits)
  print(
    title,
    columns.map((name) => median(row.get(name)!)),
  );
