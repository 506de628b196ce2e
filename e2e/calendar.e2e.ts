/*
 * Drives the calendar with the connection cut: an event is created, then renamed before the site
 * has heard of it. Once the connection is back, the calendar is loaded again and the calls that
 * reached the site are compared, so both edits must arrive as one event with the later title.
 */
import { logIn, waitForStoredApp } from './steps';
import { expect, test } from './test';

// where it is noon now, as the event would be tomorrow's if the day ended meanwhile
const hour = new Date().getUTCHours();
// The signs of these zones are reversed: Etc/GMT-9 is nine hours ahead of UTC. At 3:00 UTC the
// difference is -9, which gives Etc/GMT-9 and 12:00 there; at 20:00 UTC it is 8, which gives
// Etc/GMT+8 and 12:00 again.
test.use({ timezoneId: `Etc/GMT${hour < 12 ? '-' : '+'}${Math.abs(hour - 12)}` });

test('somebody plans a picnic without a line, moves it, and the site gets it once', async ({
  page,
  context,
  server,
}) => {
  // slow, as the files of the app are only stored some time after its start
  test.slow();
  await logIn(page, server, 'aino');
  await page.getByRole('tab', { name: 'Dashboard' }).first().waitFor();
  await page.goto(`${server.url}/main/calendar/index`);
  await expect(page.locator('addon-calendar-calendar .hasevents').first()).toBeVisible();
  await waitForStoredApp(page);

  await context.setOffline(true);
  await page.getByRole('button', { name: 'New event' }).tap();
  await page.getByRole('textbox', { name: 'Event title' }).fill('Picnic');
  await page.getByRole('button', { name: 'Save' }).tap();
  await page.locator('addon-calendar-calendar .today').last().tap();
  await page.getByRole('button', { name: 'Picnic', exact: true }).tap();
  await page
    .locator('page-addon-calendar-event')
    .getByRole('button', { name: 'Info' })
    .or(page.locator('page-addon-calendar-event core-context-menu'))
    .first()
    .tap();
  await page.getByText('Edit', { exact: true }).tap();
  await page.getByRole('textbox', { name: 'Event title' }).fill('Picnic at the lake');
  await page.getByRole('button', { name: 'Save' }).tap();
  await expect(page.locator('page-addon-calendar-event').getByText('Picnic at the lake').last()).toBeVisible();

  await context.setOffline(false);
  await page.locator('ion-back-button:visible').last().tap();
  await page.locator('ion-back-button:visible').last().tap();
  await page.goto(`${server.url}/main/calendar/index?upcoming=true`);
  // A function, so that each poll reads the calls anew. The list has to match exactly: a second
  // call, or one that still has the title Picnic, fails the test.
  const names = () =>
    server.site.received
      .filter(({ name }) => name === 'core_calendar_submit_create_update_form')
      .map(({ params }) => new URLSearchParams(params['formdata'] as string).get('name'));
  await expect.poll(names).toEqual(['Picnic at the lake']);
});
