/*
 * Tries parts of the app on the pages of a gallery, which a server of its own delivers from
 * `dist-gallery`. The `gallery` fixture starts that server and hands its address to `open`, which
 * loads a page by name and waits until it says that it is ready. While a test runs, `open` also
 * collects errors, and checks after the test that there were none.
 */
import type { Page } from '@playwright/test';
import { startServer } from '../demo-site/server';
import { expect, test as base } from './test';

/** Opens a page of the gallery. At the end, the test fails if there were errors on the page. */
const test = base.extend<{ open: (name: string) => Promise<void> }, { gallery: string }>({
  gallery: [
    async ({}, use) => {
      // Started once for each worker process, and shared by the tests that run in it.
      const { url, server } = await startServer({ app: 'dist-gallery' });
      await use(url);
      server.close();
      // `close` only stops new connections. This ends those that the browser still holds, which
      // could keep the server from closing.
      server.closeAllConnections();
    },
    { scope: 'worker' },
  ],
  open: async ({ gallery, page }, use) => {
    const errors: string[] = [];
    // Both listeners are in place before the test gets `open`, so errors during the first load
    // count as well.
    page.on('pageerror', (error) => errors.push(error.message));
    page.on('console', (message) => {
      if (message.type() === 'error') errors.push(`${message.text()} ${message.location().url}`);
    });
    await use(async (name) => {
      // the parameter makes the browser load the page again, which it doesn't if only the part after "#" changes
      await page.goto(`${gallery}/?page=${name}#${name}`);
      await expect(page.locator('body')).toHaveAttribute('data-ready', 'true');
    });
    // Reached when the test is over. Comparing whole lists makes a failure print the messages.
    expect(errors).toEqual([]);
  },
});
test.use({ hasNewPhone: true });

const section = (page: Page, title: string) =>
  page.locator('section').filter({ has: page.getByRole('heading', { name: title, exact: true }) });

test('the production build compiles templates, and keeps the names of classes', async ({ open, page }) => {
  await open('basics');
  await expect(section(page, 'A template compiled in the running app')).toContainText('ADA, Yes');
  await expect(section(page, 'Names that scripts of a site know')).toContainText(
    'CoreEventsProvider, CoreUtilsProvider',
  );
});

test('content and lists arrive', async ({ open, page }) => {
  await open('loading');
  const content = section(page, 'Content that is loaded');
  await expect(content.getByRole('status').first()).toContainText('Loading');
  await content.getByRole('button', { name: 'Done' }).click();
  await expect(content).toContainText('Here it is.');

  const list = section(page, 'A list that goes on');
  await list.scrollIntoViewIfNeeded();
  await expect(list).toContainText('Row 20');
  // Row 20 comes into view first, as the list is to go on from there to Row 40.
  await list.getByText('Row 20', { exact: true }).scrollIntoViewIfNeeded();
  await expect(list).toContainText('Row 40');

  await open('rows');
  await page.getByRole('button', { name: 'Show' }).click();
  await expect(page.getByText('Row 1', { exact: true })).toBeVisible();
  // Row 1000 only has to be in the document, while Row 1 must also be visible.
  await expect(page.getByText('Row 1000', { exact: true })).toBeAttached();
});

test('states say what they are, and open', async ({ open, page }) => {
  await open('status');
  await expect(section(page, 'Downloads').getByRole('status', { name: 'Downloaded' })).toBeVisible();
  const details = page.getByText('The function core_x is not available.');
  await expect(details).toBeHidden();
  await page.getByText('Show details').click();
  await expect(details).toBeVisible();

  await open('content');
  const text = section(page, 'A long text');
  const toggle = text.getByRole('button');
  const height = async (): Promise<number> => (await text.boundingBox())!.height;
  await expect(toggle).toHaveAccessibleName('Expand');
  const cut = await height();
  await toggle.click();
  // Measures again until the text has grown, as a single look right after the click could be too
  // early. From 200 pixels, for example, it must get beyond 250.
  await expect.poll(height).toBeGreaterThan(cut + 50);
});

test('forms and dialogs answer to fingers and keys', async ({ open, page }) => {
  await open('forms');
  const password = page.locator('input[name=password]');
  await page.getByRole('button', { name: 'Show', exact: true }).tap();
  await expect(password).toHaveAttribute('type', 'text');
  await page.getByRole('textbox', { name: 'Write a message' }).fill('Hello');
  await page.getByRole('button', { name: 'Send' }).tap();
  await expect(section(page, 'A message to send').getByRole('paragraph')).toHaveText('Hello');

  await open('overlays');
  await page.getByRole('button', { name: 'Glossary' }).click();
  const authors = page.getByRole('menuitemcheckbox', { name: 'Show authors' });
  await expect(authors).toBeChecked();
  await authors.press('Space');
  await expect(authors).not.toBeChecked();
  // `press` has put the focus on “Show authors”, so the arrow moves on from there, and Enter picks
  // the item it reaches.
  await authors.press('ArrowUp');
  await page.keyboard.press('Enter');
  await expect(section(page, 'A menu').getByRole('paragraph')).toHaveText('refreshed');

  await page.getByRole('button', { name: 'Password' }).click();
  await page.getByRole('textbox', { name: 'Enrolment key' }).fill('quince');
  await page.keyboard.press('Enter');
  await expect(section(page, 'Dialogs').getByRole('paragraph')).toHaveText('Yes');
});
