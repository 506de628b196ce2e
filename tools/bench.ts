// `npm run bench` measures how long users have to wait, with the built app on a screen like that of a phone. There are
// no limits that could be exceeded. It is for comparing the times before and after a change. It takes about ten
// minutes, and two with `npm run bench -- 1`. `tsx tools/bench.ts 1 4 old/dist dist` compares two builds in turns, with
// a processor that is slowed down by the factor 4.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type DemoServer, startServer } from '../demo-site/server';
import type { DemoSite } from '../demo-site/site';
import type { CoreCourseProvider } from '@/core/features/course/services/course';
import type { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import type { CoreFilepoolProvider } from '@/core/services/filepool';
import type { CoreSitesProvider } from '@/core/services/sites';
import { FILE_PATH } from '@/protocol';
import { type PlainPage, type PlainPageOptions, usePlainPage } from './plain-browser';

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
/** Opened with a slow line. Nobody has been there before, so it opens at its first activity. */
const COURSE_ON_SLOW_LINE = { id: 3, title: `A course${SLOW_LINE}`, lastOpened: '' };
/**
 * Activities of the second course, and what is shown when each one is open. `other` is the id of another activity of
 * the same type, for a second measurement.
 */
const ACTIVITIES = [
  { title: 'A page', id: 6000, other: 6015, selector: 'addon-mod-page-index p', text: 'Last modified' },
  { title: 'A forum', id: 6004, other: 6013, selector: 'addon-mod-forum-index ion-fab-button', text: 'New discussion' },
  { title: 'A quiz', id: 6002, other: 6011, selector: 'addon-mod-quiz-index dt', text: 'Grading method' },
  { title: 'An assignment', id: 6005, other: 6014, selector: 'addon-mod-assign-index p', text: 'Your submission' },
];
/** Content of the first block. Its frame alone doesn't count. */
const DASHBOARD = 'page-core-courses-dashboard core-block :is(addon-block-timeline-events ion-item, core-empty-box)';
const BACK_BUTTON = '.ion-page:not(.ion-page-hidden) ion-back-button';
/**
 * The browser only keeps compiled scripts after the app was started several times and used for a while. These are the
 * number of starts, and the time of use for each in milliseconds.
 */
const WARM_UPS = 3;
const USE = 15_000;
/** How often the daily start is measured, each time a day later. */
const DAYS = 3;
/** How long users take to type their name and password, in milliseconds. */
const TYPING = 3000;
/** How long users look at a page before they open the next one, in milliseconds. */
const READING = 3000;
const WS_CACHE_TABLE = 'wscache';
const LARGE_FILE = '/1/bench/content/0/large.bin';
const MEGABYTES = 100;

interface Services {
  CoreCourseHelperProvider: CoreCourseHelperProvider;
  CoreCourseProvider: CoreCourseProvider;
  CoreFilepoolProvider: CoreFilepoolProvider;
  CoreSitesProvider: CoreSitesProvider;
}

declare global {
  // set by `findServices`
  var services: Services;
}

/**
 * Finds services of the running app for the scripts below. The build has no access for tools. But its modules can be
 * imported again, and classes have their original names there.
 */
async function findServices(): Promise<void> {
  const found: Record<string, unknown> = {};
  for (const { name: address } of performance.getEntriesByType('resource')) {
    if (!/\/chunk-\w+\.js$/.test(address)) continue;
    for (const value of Object.values((await import(address)) as object) as unknown[]) {
      const name = typeof value === 'object' && value && Reflect.getPrototypeOf(value)?.constructor.name;
      if (name) found[name] ??= value;
    }
  }
  globalThis.services = found as unknown as Services;
}

const newFolder = (): Promise<string> => mkdtemp(path.join(tmpdir(), 'bench-'));

/** The measured times by title, and then by column of the table. */
const waits = new Map<string, Map<string, number[]>>();
let column = '';

function note(title: string, time: number): void {
  const row = waits.get(title) ?? new Map<string, number[]>();
  waits.set(title, row.set(column, [...(row.get(column) ?? []), time]));
}

interface Start extends PlainPageOptions {
  url: string;
  /** The start is over when this element is visible and contains `text`. */
  selector: string;
  text?: string;
  /** How long the app stays open after the start, in milliseconds. */
  use?: number;
}

function timeStart({ url, selector, text = '', use = 0, ...options }: Start): Promise<number> {
  return usePlainPage(options, async (page) => {
    await page.open(url);
    const time = await page.run(
      async (...content) => {
        await whenShown(...content);
        return performance.now();
      },
      selector,
      text,
    );
    await wait(use);
    return time;
  });
}

async function startForTheFirstTime(slowness: number, url: string): Promise<void> {
  const folder = await newFolder();
  note(
    'The very first start, to the first screen',
    await timeStart({ folder, url, slowness, selector: 'ion-button', text: 'I’m a learner' }),
  );
  await rm(folder, { recursive: true });
}

/** A browser profile in which a user is logged in to the app. */
interface Profile {
  server: DemoServer;
  /** Folder for the data of the browser. */
  folder: string;
  slowness: number;
}

async function logIn({ server: { url, site }, ...options }: Profile, title: string): Promise<void> {
  await usePlainPage(options, async (page) => {
    await page.open(url);
    await page.run(async (siteUrl) => {
      await tap('ion-button', 'I’m a learner');
      await fill('page-core-login-site input', siteUrl);
      await tap('page-core-login-site ion-item', 'Connect to this address');
      await fill('page-core-login-credentials input[name=username]', 'busy');
      await fill('page-core-login-credentials input[name=password]', 'quince');
    }, site.url);
    await wait(TYPING);
    const time = await page.run(async (dashboard) => {
      const start = performance.now();
      await tap('page-core-login-credentials ion-button', 'Log in');
      await whenShown(dashboard);
      return performance.now() - start;
    }, DASHBOARD);
    note(title, time);
    // waits until all files of the app are stored on the device
    while (!(await page.run(async () => !!(await caches.match('/'))))) await wait(500);
  });
}

/** Starts the app as if it were another day, so that all stored answers of the site are outdated. */
function startOn(day: number, { server: { url }, folder, slowness }: Profile, use = 0): Promise<number> {
  return timeStart({ folder, url, slowness, selector: DASHBOARD, use, day });
}

async function warmUp(profile: Profile): Promise<void> {
  for (let day = 1; day <= WARM_UPS; day++) await startOn(day, profile, USE);
}

/** Returns the last day. */
async function startDaily(profile: Profile): Promise<number> {
  const { site } = profile.server;
  const title = 'The daily start, to the dashboard';
  let day = WARM_UPS;
  for (let i = 0; i < DAYS; i++) note(title, await startOn(++day, profile));
  site.delay = LATENCY;
  for (let i = 0; i < DAYS; i++) note(title + SLOW_LINE, await startOn(++day, profile));
  site.delay = 0;
  return day;
}

async function goBack(page: PlainPage): Promise<void> {
  await page.run((button) => tap(button), BACK_BUTTON);
  await wait(READING);
}

async function openCourses(page: PlainPage, courses: typeof COURSES): Promise<void> {
  for (const { id, title, lastOpened } of courses) {
    for (const state of ['first time', 'again']) {
      const time = await page.run(
        async (courseId, activity) => {
          const start = performance.now();
          // does the same as a tap on the course
          void services.CoreCourseHelperProvider.getAndOpenCourse(courseId);
          await whenShown('page-core-course-contents core-course-module', activity);
          return performance.now() - start;
        },
        id,
        lastOpened,
      );
      note(`${title}, ${state}`, time);
      await goBack(page);
    }
  }
}

async function openActivities(page: PlainPage, site: DemoSite): Promise<void> {
  const courseId = COURSES[1].id;
  const open = async (title: string, id: number, selector: string, text: string): Promise<void> => {
    const time = await page.run(
      async (cmId, course, ...content) => {
        const activity = await services.CoreCourseProvider.getModule(cmId, course);
        const start = performance.now();
        // does the same as a tap on the activity
        void services.CoreCourseHelperProvider.openModule(activity, course);
        await whenShown(...content);
        return performance.now() - start;
      },
      id,
      courseId,
      `.ion-page:not(.ion-page-hidden) ${selector}`,
      text,
    );
    note(title, time);
    await goBack(page);
  };
  await page.run((id) => services.CoreCourseHelperProvider.getAndOpenCourse(id), courseId);
  await wait(READING);
  for (const { title, id, selector, text } of ACTIVITIES) {
    await open(`${title}, first time`, id, selector, text);
    await open(`${title}, again`, id, selector, text);
  }
  site.delay = LATENCY;
  for (const { title, other, selector, text } of ACTIVITIES)
    await open(`${title}, first time${SLOW_LINE}`, other, selector, text);
  site.delay = 0;
  await goBack(page);
}

async function readCache(page: PlainPage): Promise<void> {
  const [cached, plain] = await page.run(
    async (count, table) => {
      const site = services.CoreSitesProvider.getRequiredCurrentSite();
      const db = site.getDb();
      const read = () => site.read('core_course_get_contents', { courseid: 1 }, { cacheKey: 'bench' });
      await read();
      const { id } = await db.getRecord<{ id: string }>(table, { key: 'bench' });

      const start = performance.now();
      for (let i = 0; i < count; i++) await read();
      const half = performance.now();
      for (let i = 0; i < count; i++) JSON.parse((await db.getRecord<{ data: string }>(table, { id })).data);
      return [half - start, performance.now() - half] as const;
    },
    READS,
    WS_CACHE_TABLE,
  );
  note(`${READS} cached reads`, cached);
  note(`${READS} plain look-ups of the same record`, plain);
}

async function download(page: PlainPage, siteUrl: string): Promise<void> {
  const time = await page.run(
    async (url) => {
      const start = performance.now();
      await services.CoreFilepoolProvider.downloadUrl(services.CoreSitesProvider.getCurrentSiteId(), url);
      return performance.now() - start;
    },
    siteUrl + FILE_PATH + LARGE_FILE,
  );
  note(`A download of ${MEGABYTES} MB`, time);
}

/** Each run has a site of its own, as courses open where the user was last. */
async function startSite(app: string): Promise<DemoServer> {
  const server = await startServer({ app });
  for (const { id, students } of server.site.courses)
    if ([COURSES[0].id, COURSE_ON_SLOW_LINE.id].includes(id)) students.push('busy');
  server.site.files.add(LARGE_FILE, new Blob([new Uint8Array(MEGABYTES * 2 ** 20)]));
  return server;
}

async function measureLogIn(app: string, slowness: number): Promise<Profile> {
  const server = await startSite(app);
  await startForTheFirstTime(slowness, server.url);
  const title = 'Log-in to dashboard';
  const other = { server, folder: await newFolder(), slowness };
  server.site.delay = LATENCY;
  await logIn(other, title + SLOW_LINE);
  server.site.delay = 0;
  await rm(other.folder, { recursive: true });

  const profile = { server, folder: await newFolder(), slowness };
  await logIn(profile, title);
  return profile;
}

async function measureUse(profile: Profile): Promise<void> {
  const { server, folder, slowness } = profile;
  const day = await startDaily(profile);
  await usePlainPage({ folder, slowness, day }, async (page) => {
    await page.open(server.url);
    await page.run(async (dashboard) => void (await whenShown(dashboard)), DASHBOARD);
    await page.run(findServices);
    await openCourses(page, COURSES);
    await openActivities(page, server.site);
    server.site.delay = LATENCY;
    await openCourses(page, [COURSE_ON_SLOW_LINE]);
    server.site.delay = 0;
    await readCache(page);
    await download(page, server.site.url);
  });
  await rm(folder, { recursive: true });
  server.server.close();
  server.server.closeAllConnections();
}

const nameColumn = (speed: number, app: string): string => (apps.length > 1 ? `${speed}: ${app}` : `${speed}`);

const median = (times: number[]): string =>
  Math.round(times.sort((a, b) => a - b)[Math.floor(times.length / 2)]).toString();

function printTable(): void {
  const columns = SPEEDS.flatMap((speed) => apps.map((app) => nameColumn(speed, app)));
  const width = Math.max(8, ...columns.map((name) => name.length + 2));
  const print = (title: string, cells: string[]): void =>
    console.log(title.padEnd(56) + cells.map((cell) => cell.padStart(width)).join(''));
  print('Medians in ms, with a processor so many times slower:', columns);
  for (const [title, row] of waits)
    print(
      title,
      columns.map((name) => median(row.get(name) ?? [NaN])),
    );
}

try {
  for (let i = 0; i < RUNS; i++) {
    for (const speed of SPEEDS) {
      const profiles: Profile[] = [];
      for (const app of apps) {
        column = nameColumn(speed, app);
        profiles.push(await measureLogIn(app, speed));
      }
      await Promise.all(profiles.map(warmUp));
      for (const [index, app] of apps.entries()) {
        column = nameColumn(speed, app);
        await measureUse(profiles[index]);
      }
    }
  }
} finally {
  // also after an error, with what was measured until then
  printTable();
}
