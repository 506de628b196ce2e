/*
 * Runs the attachments component in a template with the file picker and the dialogs mocked, and
 * checks its limits, adding, deleting and the need for a connection. The tests and the component
 * share one array, `files`: a test fills it before `show`, the component changes it in place, and
 * the test then reads the result from it. `beforeEach` makes a new array and new mocks, so nothing
 * carries over between tests.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CoreFileUploaderHelperProvider } from '@/core/features/fileuploader/services/fileuploader-helper';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

let site: CoreSite, selectFile: ReturnType<typeof vi.fn>, showError: ReturnType<typeof vi.fn>, files: CoreFileEntry[];
beforeEach(async () => {
  ({ site } = await useLoggedInSite());
  files = [];
  // Stands in for the user's choice: it writes an empty file to the temporary folder and answers
  // its entry, which `add` then pushes to the list.
  selectFile = vi
    .spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile')
    .mockImplementation(() => CoreFile.writeFile('tmp/new.txt', ''));
  showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  // A promise that resolves means that the user confirmed; a rejected one would make `delete`
  // stop.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm').mockResolvedValue(undefined);
});

interface Shown {
  find: (selector: string) => HTMLElement | null;
  limits: () => string | undefined;
}

async function show(attributes: string): Promise<Shown> {
  const fixture = showTemplate(
    `<core-attachments [files]="files" ${attributes}></core-attachments>`,
    class {
      /**
       * The right side is the outer variable, not the field itself, so the component gets the very
       * array that the test holds.
       */
      files = files;
    },
  );
  const find = (selector: string): HTMLElement | null =>
    (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(selector);
  // `ngOnInit` works out the limits asynchronously, so they may not be there after the first
  // rendering.
  await vi.waitFor(() => expect(find('.limits')).not.toBeNull());
  return { find, limits: () => find('.limits')?.textContent.trim().replace('Maximum size for new files: ', '') };
}
const ADD = 'ion-button[expand]';

// In the last case, a size of 0 without a course falls back to the 5120 bytes of the site, which
// read as 5 KB. Without `maxSize` the number is NaN, so no limit is passed on. A count of -1 shows
// no text about the number of files, while a missing count shows "Unknown".
it.each([
  ['maxSize="-1" maxSubmissions="3"', 'Unlimited, maximum number of files: 3', -1],
  ['[maxSize]="2097152"', '2 MB, maximum number of files: Unknown', 2097152],
  ['maxSubmissions="-1"', 'Unknown', undefined],
  ['maxSize="0" maxSubmissions="-1"', '5 KB', 5120],
])('tells the limits, and keeps to them: %s', async (attributes, text, maxSize) => {
  site.getInfo()!.usermaxuploadfilesize = 5120;
  const { find, limits } = await show(attributes);
  expect(limits()).toBe(text);
  find(ADD)!.click();
  await vi.waitFor(() => expect(files).toMatchObject([{ name: 'new.txt' }]));
  expect(selectFile).toHaveBeenCalledWith(maxSize, false, undefined, undefined);
});

// Here the fallback ends at 0 as well, which becomes `undefined` for the picker. The unknown type
// leaves no MIME types, so that argument is `undefined` too rather than an empty list.
it('sets no limit where nobody knows one, and no types that the app does not know', async () => {
  site.getInfo()!.usermaxuploadfilesize = 0;
  const { find, limits } = await show('maxSize="0" acceptedTypes=".sb9" allowOffline="true"');
  expect([limits(), find('ul')]).toEqual(['Unknown, maximum number of files: Unknown', null]);
  find(ADD)!.click();
  // No waiting is needed, as `add` reaches the picker before its first `await`.
  expect(selectFile).toHaveBeenCalledWith(undefined, true, undefined, undefined);
});

it('takes no more files than allowed, and gives them back one by one', async () => {
  files.push(
    { filename: 'site.txt', fileurl: 'https://other.example/site.txt' },
    await CoreFile.writeFile('tmp/a.txt', ''),
  );
  // Two files already fill the two places, so the button for adding must be missing until one is
  // deleted.
  const { find } = await show('maxSubmissions="2" acceptedTypes="image/png, .pdf"');
  expect([find(ADD), find('ul')?.textContent.trim()]).toEqual([
    null,
    expect.stringMatching(/Image \.png.*PDF document \.pdf/),
  ]);
  const remove = page.getByRole('button', { name: 'Delete', exact: true });
  await remove.first().click();
  await vi.waitFor(() => expect(files).toMatchObject([{ name: 'a.txt' }]));
  // Works without `first()` only because a single button is left; a locator that matches several
  // elements can't be clicked.
  await remove.click();
  await vi.waitFor(() => expect(files).toEqual([]));
  find(ADD)!.click();
  expect(selectFile.mock.lastCall?.[3]).toEqual(['image/png', 'application/pdf']);
});

it('leaves a file that waits to be sent where it is, in case the user goes without saving', async () => {
  files.push(await CoreFile.writeFile('offlineforum/a.txt', ''));
  await show('');
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await vi.waitFor(() => expect(files).toEqual([]));
  // Only the list has lost the file. If it were gone from the device, this lookup would reject and
  // fail the test.
  await CoreFile.getFile('offlineforum/a.txt');
});

it('needs a connection unless told otherwise', async () => {
  const { find } = await show('allowOffline="false"');
  playConnection('none');
  find(ADD)!.click();
  // The error must appear and the picker must not open. Both are decided synchronously in the
  // click, so the calls can be compared at once.
  expect([showError.mock.calls, selectFile.mock.calls]).toEqual([
    [['core.fileuploader.errormustbeonlinetoupload', true]],
    [],
  ]);
});
