/*
 * Runs the file row, and the directive that opens files from other elements, in a real browser
 * against a test file pool. The pool records which files were requested, and a fake opener records
 * what would be opened, so the tests can tell fetching from opening. Connection and device are
 * switched within a test to reach the offline and iOS paths.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFileHelperProvider } from '@/core/services/file-helper';
import { type PoolTest, usePool } from '@/core/services/filepool/testing';
import { FILE_OPENER } from '@/device';
import { playDevice } from '@/device/profile';
import { playConnection } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

const opener = { open: vi.fn(), openWith: vi.fn(), openTab: vi.fn() };
let pool: PoolTest, showError: ReturnType<typeof vi.fn>, url: string;
beforeEach(async () => {
  // Providers can only be overridden before the first injection, so this stands before the pool is
  // set up.
  TestBed.overrideProvider(FILE_OPENER, { useValue: opener });
  // The opener is shared by all tests, so calls from the test before would be counted otherwise.
  opener.open.mockReset();
  opener.openWith.mockReset();
  pool = await usePool();
  url = pool.addFile('report.txt');
  showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
});

/** Shows the file. The answered function is called when the file should be deleted. */
function show(attributes = '', more = ''): ReturnType<typeof vi.fn> {
  const deleted = vi.fn();
  // The text goes into an attribute in double quotes, so its strings need single ones. The time is
  // 34 hours after the start of 1970, which is 2 January at 10:00 UTC and the same day in nearly
  // every time zone.
  const file = `{ filename: 'report.txt', fileurl: '${url}', filesize: 2048, timemodified: 122400 ${more} }`;
  showTemplate(
    `<core-file [file]="${file}" ${attributes} (onDelete)="deleted()"></core-file>`,
    class {
      deleted = deleted;
    },
  );
  return deleted;
}
/**
 * Without an exact match, a longer name that contains this one would be found as well.
 */
const button = (name: string): Locator => page.getByRole('button', { name, exact: true });
const row = (): HTMLElement => document.querySelector('core-file ion-item')!;

it('follows the file from the site to the device, where it opens offline', async () => {
  show();
  await button('Download').click();
  expect(row().textContent).toMatch(/report.txt\s*2 KB\s*·\s*Friday, 2 January 1970/);
  await expect.element(page.getByRole('status', { name: 'Downloaded' })).toBeVisible();
  // The button only fetches the file. It is opened by the click on the row below, which needs no
  // connection by then.
  expect([pool.sent, opener.open.mock.calls]).toEqual([['report.txt'], []]);

  playConnection('none');
  row().click();
  await vi.waitFor(() =>
    expect(opener.open).toHaveBeenCalledWith(expect.stringMatching(/_local.*\.txt$/), 'text/plain', undefined),
  );
});

it('says that it cannot be fetched offline', async () => {
  show();
  // The button appears once the state is known, so the connection is only cut after that.
  await expect.element(button('Download')).toBeVisible();
  playConnection('none');
  row().click();
  await button('Download').click();
  // One error comes from the row and one from the button, as neither opening nor fetching works
  // without a stored copy.
  expect(showError.mock.calls).toEqual([
    ['core.networkerrormsg', true],
    ['core.networkerrormsg', true],
  ]);
});

it('can still be fetched after the user has found it too large', async () => {
  // While the question is open, the button must be gone. Cancelling then makes the component
  // calculate its state again, which brings the button back.
  const confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'confirmDownloadSize').mockImplementation(async () => {
    await expect.element(button('Download')).not.toBeInTheDocument();
    throw new CoreCanceledError();
  });
  show();
  await expect.element(button('Download')).toBeVisible();
  row().click();
  await vi.waitFor(() => expect(confirm).toHaveBeenCalledOnce());
  await expect.element(button('Download')).toBeVisible();
  expect(showError).not.toHaveBeenCalled();
});

it('offers a refresh of files that others may have changed', async () => {
  show('', ', isexternalfile: true');
  await button('Download').click();
  await button('Refresh').click();
  // The second request shows that the stored copy was invalidated, as it would count as new enough
  // otherwise.
  await vi.waitFor(() => expect(pool.sent).toEqual(['report.txt', 'report.txt']));
});

it('opens the file online where it must not be kept', async () => {
  // Attributes arrive as strings, so "0" and "false" must both count as off.
  show('canDownload="0" showSize="0" showTime="false"');
  row().click();
  await vi.waitFor(() =>
    expect(opener.open).toHaveBeenCalledWith(url.replace('/webservice', ''), 'text/plain', undefined),
  );
  expect([button('Download').elements(), row().textContent.trim(), pool.sent]).toEqual([[], 'report.txt', []]);
});

it('leaves the deletion to others, and opens the other way on iOS', async () => {
  playDevice('ios');
  const open = vi.spyOn(TestBed.inject(CoreFileHelperProvider), 'downloadAndOpenFile').mockResolvedValue();
  const deleted = show('canDelete="1"');
  await button('Delete').click();
  // The click on the delete button emits once and doesn't reach the row, which would open the
  // file.
  expect([deleted.mock.calls.length, open.mock.calls]).toEqual([1, []]);

  // This takes the path through the pool and not the replaced method, so the file is really
  // fetched before the other button is used.
  await button('Download').click();
  await button('Open with…').click();
  expect(open.mock.lastCall?.at(-1)).toEqual({ iOSOpenFileAction: 'open-with' });
});

it('makes any element open a file', async () => {
  const outer = vi.fn();
  const file = `{ filename: 'report.txt', fileurl: '${url}' }`;
  showTemplate(
    `<div (click)="outer()"><a href="#x" [core-download-file]="${file}">Report</a></div>`,
    class {
      outer = outer;
    },
  );
  await page.getByText('Report').click();
  await vi.waitFor(() =>
    expect(opener.open).toHaveBeenCalledWith(expect.stringMatching(/_local/), 'text/plain', undefined),
  );
  // The click neither reaches the element around the link nor follows the link, which would set
  // the hash to #x.
  expect([outer.mock.calls, location.hash]).toEqual([[], '']);
});
