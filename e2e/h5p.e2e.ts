import type { Page } from '@playwright/test';
import { logIn, openPractice, waitForRest, waitForStoredApp } from './steps';
import { expect, test } from './test';

/** Opens an activity in a list by its title. */
const open = (page: Page, name: string) => page.getByText(name, { exact: true }).last().tap();
/**
 * The content itself. It is inside three frames: the one for stored pages, the content's page, and the frame of the
 * player.
 */
const content = (page: Page) =>
  page.locator('core-h5p-iframe:visible').last().frameLocator('iframe').frameLocator('iframe').frameLocator('iframe');
const taps = (page: Page) => content(page).getByRole('button', { name: 'Taps' });

test('somebody plays, goes on without a line, and finds the attempt in the report', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  const back = page.locator('ion-back-button:visible').last();
  const { site } = server;
  const sent = (name: string) => site.received.filter((call) => call.name === name);
  await logIn(page, server, 'aino');
  await openPractice(page, 'Interactive contents');

  await open(page, 'Tap three times');
  await expect(taps(page)).toHaveText('Taps: 0');
  await expect(page.locator('core-h5p-iframe core-loading:visible'), 'spinner').toHaveCount(0);
  expect(
    await taps(page).evaluate(async ({ ownerDocument }) => (await ownerDocument.fonts.load('1em h5p')).length),
    'icons',
  ).toBe(1);
  // who has only looked at it has nothing to send
  await back.tap();
  await open(page, 'Tap three times');
  await taps(page).tap();
  await back.tap();
  await expect
    .poll(() => sent('core_xapi_post_state').map(({ params }) => params['stateData']))
    .toEqual(['{"h5p":"{\\"taps\\":1}"}']);

  await waitForStoredApp(page);
  // the player is only stored some seconds after the first content was shown
  const player = '/assets/lib/h5p/js/frame.bundle.js';
  await expect.poll(() => page.evaluate(async (url) => !!(await caches.match(url)), player)).toBe(true);
  await context.setOffline(true);
  await open(page, 'Tap three times');
  await expect(taps(page)).toHaveText('Taps: 1');
  const getTop = async () => (await page.locator('core-h5p-iframe:visible').last().boundingBox())?.y;
  const top = await getTop();
  await taps(page).tap();
  await taps(page).tap();
  await expect(taps(page)).toHaveText('Taps: 3');
  // something waits by now, and if a notice of it came above the content, the next tap would miss
  await page.waitForTimeout(1000);
  expect(await getTop()).toBe(top);
  await back.tap();

  await context.setOffline(false);
  await open(page, 'Tap three times');
  await expect.poll(() => sent('core_xapi_statement_post')).toHaveLength(1);
  await page.getByRole('button', { name: 'More options' }).last().tap();
  await page.getByText('Attempts report').tap();
  await page.getByRole('button', { name: 'View attempt 1' }).last().tap();
  await expect(page.getByText('3 out of 3').first()).toBeVisible();
});

test('a content holds others, and stands in a text', async ({ page, server }) => {
  await logIn(page, server, 'aino');
  await openPractice(page, 'Interactive contents');
  await open(page, 'A box in a box');
  await expect(taps(page)).toHaveText('Taps: 0');

  await page.locator('ion-back-button:visible').last().tap();
  await open(page, 'One more in the text');
  const text = page.locator('addon-mod-h5pactivity-index').last();
  const inText = text
    .locator('core-h5p-player')
    .frameLocator('iframe')
    .getByRole('button', { name: 'Taps on the site' });
  // tries again, as the first tap may only show the rest of the text
  await expect(async () => {
    await text.getByRole('button', { name: 'Play interactive content' }).tap({ timeout: 5000 });
    await expect(inText).toBeVisible({ timeout: 10_000 });
  }).toPass();
});

test("results arrive from the site's own player, too", async ({ page, server }) => {
  const { site } = server;
  site.disabledFeatures.push('NoDelegate_H5POffline');
  try {
    await logIn(page, server, 'aino');
    await openPractice(page, 'Interactive contents');
    await open(page, 'Tap three times');
    const onSite = page
      .locator('core-h5p-iframe:visible')
      .frameLocator('iframe')
      .getByRole('button', { name: 'Taps on the site' });
    await onSite.waitFor();
    await waitForRest(page);
    await onSite.tap();
    await onSite.tap();
    await expect
      .poll(() => site.received.findLast(({ name }) => name === 'core_xapi_statement_post')?.params['requestjson'])
      .toContain('"raw":2');
  } finally {
    // switched on again, as the next test uses the same site
    site.disabledFeatures.pop();
  }
});

test('contents have what their authors have counted on', async ({ page, server: { site }, server }) => {
  const back = page.locator('ion-back-button:visible').last();
  const results = () =>
    site.received
      .filter(({ name }) => name === 'core_xapi_statement_post')
      .map(({ params }) => /"raw":\d/.exec(String(params['requestjson']))?.[0]);
  await logIn(page, server, 'aino');
  await openPractice(page, 'Interactive contents');

  await open(page, 'Put things where they belong');
  await content(page).getByText('A beam').waitFor();
  await waitForRest(page);
  for (const [thing, place] of [
    ['A beam', 'Carries'],
    ['A train', 'Is carried'],
  ])
    await content(page).getByText(thing).dragTo(content(page).getByText(place));
  await expect.poll(results).toEqual(['"raw":2']);
  await back.tap();

  await open(page, 'A book to hand in');
  await content(page).getByRole('heading', { name: 'A small book' }).waitFor();
  await waitForRest(page);
  await content(page).getByRole('button', { name: 'Hand in' }).tap();
  await expect.poll(results).toHaveLength(2);
  await back.tap();
  await expect
    .poll(() => site.received.findLast(({ name }) => name === 'core_xapi_post_state')?.params['stateData'])
    .toBe('{"h5p":"{\\"isDone\\":true}"}');

  const canRecord = () =>
    content(page)
      .getByRole('button', { name: 'Record' })
      .evaluate(({ ownerDocument }) =>
        (
          ownerDocument as Document & { featurePolicy: { allowsFeature(name: string): boolean } }
        ).featurePolicy.allowsFeature('microphone'),
      );
  await page.context().grantPermissions(['microphone']);
  await open(page, 'Say something');
  await page.getByRole('button', { name: 'No', exact: true }).tap();
  expect(await canRecord()).toBe(false);
  await back.tap();
  await open(page, 'Say something');
  await page.getByRole('button', { name: 'Yes', exact: true }).tap();
  await expect.poll(canRecord).toBe(true);
  await back.tap();

  await open(page, 'Nothing at all');
  await expect(page.getByText('This content could not be started.')).toBeVisible();
});

test('a reload in the middle, another page and a damaged update leave people where they were', async ({
  page,
  server: { site, url },
  server,
}) => {
  site.module(9400).module.record = { savestatefreq: 600 }; // by itself, the content would save too late
  await logIn(page, server, 'aino');
  await expect(page.getByText('My courses').first()).toBeVisible();
  await page.goto(`${url}/main/home/mod_h5pactivity/90/9400`);
  await expect(taps(page)).toHaveText('Taps: 0');
  await waitForRest(page);
  await taps(page).tap();
  // a busy browser may reload the page before it has passed the tap on to the content
  await expect(taps(page)).toHaveText('Taps: 1');
  await page.reload();
  await expect(taps(page)).toHaveText('Taps: 1');

  // said at any tap in the app, as it may be the one that leaves, and the app may end before the page has gone
  await waitForRest(page);
  await taps(page).tap();
  await expect(taps(page)).toHaveText('Taps: 2');
  await page.getByRole('button', { name: 'More options' }).last().tap();
  await expect
    .poll(() => site.received.findLast(({ name }) => name === 'core_xapi_post_state')?.params['stateData'])
    .toBe('{"h5p":"{\\"taps\\":2}"}');
  await page.getByText('Attempts report').tap();
  await page.locator('ion-back-button:visible').last().tap();
  await waitForRest(page);

  site.files.add('/9400/core_h5p/export/taps.h5p', 'no package');
  const frame = await page.locator('core-h5p-iframe').elementHandle();
  await page
    .locator('ion-refresher')
    .last()
    .evaluate((refresher) =>
      refresher.dispatchEvent(new CustomEvent('ionRefresh', { detail: { complete: () => undefined } })),
    );
  await frame.waitForElementState('hidden');
  await expect(taps(page)).toHaveText('Taps: 2');
});
