// `npm run bench`: how long people wait, in the built app on a screen like a phone's. It judges nothing; it shows what a change costs.
import { chromium, devices, type Page } from '@playwright/test';
import { startServer } from '../demo-site/server';
import type { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import type { CoreFilepoolProvider } from '@/core/services/filepool';
import type { CoreSitesProvider } from '@/core/services/sites';
import { FILE_PATH } from '@/protocol';
import { chromium as installed } from './chromium';

const RUNS = 5;
const READS = 10_000;
const LARGE_COURSE = { id: 6, lastOpened: 'Ice, origin, part 10' };
const LARGE_FILE = '/1/bench/content/0/large.bin', MEGABYTES = 100;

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

const waits = new Map<string, number[]>();

async function measure(title: string, work: () => Promise<unknown>): Promise<void> {
  const start = performance.now();
  await work();
  waits.set(title, [...waits.get(title) ?? [], performance.now() - start]);
}

/** What one person does on a new device. */
async function run(page: Page, appUrl: string, siteUrl: string): Promise<void> {
  const button = (name: string) => page.getByRole('button', { name, exact: true }), field = (name: string) => page.getByRole('textbox', { name });
  await page.addLocatorHandler(button('Got it'), (tour) => tour.tap({ timeout: 2000 }).catch(() => undefined /* gone by itself */), { noWaitAfter: true });
  await measure('Start to first screen', async () => {
    await page.goto(appUrl, { waitUntil: 'commit' });
    await button('I’m a learner').waitFor();
  });

  await button('I’m a learner').tap();
  await field('Your site’s address').fill(siteUrl);
  await button('Connect').tap();
  await field('Username').fill('busy');
  await field('Password').fill('quince');
  const home = page.getByRole('tab', { name: 'Dashboard' }).first();
  await measure('Log-in to home', async () => {
    await button('Log in').tap();
    await home.waitFor();
  });

  const courses = await find(page, 'CoreCourseHelperProvider'), { id, lastOpened } = LARGE_COURSE;
  const activity = page.locator('page-core-course-contents').getByText(lastOpened, { exact: true }).first();
  for (const state of ['cold', 'cached']) {
    await measure(`A course with 500 activities, ${state}`, async () => {
      await courses.evaluate((service, courseId) => service.getAndOpenCourse(courseId), id);
      await activity.waitFor();
    });
    await button('Back').tap();
    await activity.waitFor({ state: 'detached' });
  }

  const sites = await find(page, 'CoreSitesProvider');
  const read = (times: number) => sites.evaluate(async (service, [courseid, count]) => {
    const site = service.getRequiredCurrentSite();
    for (let i = 0; i < count; i++) await site.read('core_course_get_contents', { courseid }, { cacheKey: 'bench' });
  }, [1, times]);
  await read(1);
  await measure(`${READS} cached reads`, () => read(READS));

  const files = await find(page, 'CoreFilepoolProvider'), siteId = await sites.evaluate((service) => service.getCurrentSiteId());
  await measure(`A download of ${MEGABYTES} MB`, () => files.evaluate(
    (service, [account, url]) => service.downloadUrl(account, url), [siteId, siteUrl + FILE_PATH + LARGE_FILE],
  ));
}

const { url, site, server } = await startServer({ app: 'dist' }), browser = await chromium.launch(installed);
site.files.add(LARGE_FILE, new Blob([new Uint8Array(MEGABYTES * 2 ** 20)]));
try {
  for (let i = 0; i < RUNS; i++) {
    const context = await browser.newContext(devices['Pixel 7']);
    await run(await context.newPage(), url, site.url);
    await context.close();
  }
} finally {
  await browser.close();
  server.close();
}

for (const [title, times] of waits) {
  const median = times.sort((a, b) => a - b)[Math.floor(times.length / 2)];
  console.log(`${title.padEnd(40)}${Math.round(median).toString().padStart(7)} ms`);
}
