/*
 * Runs the local file component against a file store in memory and a mocked opener, and uses its
 * buttons and its input as a user would. `show` writes a file, renders the component for it and
 * collects what its outputs emit in `told`. The tests then compare three things: the files in the
 * store, the emitted events and the error messages.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { FILE_OPENER, FILE_STORE } from '@/device';
import { memoryFileStore } from '@/device/files/file-store';
import { showTemplate } from '@/testing/templates';

const opener = { open: vi.fn() };
let showError: ReturnType<typeof vi.fn>,
  element: HTMLElement,
  told: { renamed: string[]; deleted: number; clicked: number };
beforeEach(async () => {
  // Angular refuses to override providers once something was injected, so this comes before the
  // first `inject`.
  TestBed.overrideProvider(FILE_STORE, { useValue: memoryFileStore() });
  TestBed.overrideProvider(FILE_OPENER, { useValue: opener });
  opener.open.mockReset();
  showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  // A resolved promise stands for the user's consent, so `deleteFile` goes on.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm').mockResolvedValue(undefined);
  await CoreFile.writeFile('tmp/b.txt', 'neighbour');
});

async function show(name = 'a.txt', attributes = ''): Promise<void> {
  const file = await CoreFile.writeFile(`tmp/${name}`, 'text');
  told = { renamed: [], deleted: 0, clicked: 0 };
  element = showTemplate(
    `
    <core-local-file [file]="file" manage="true" ${attributes}
      (onRename)="told.renamed.push($event.file.fullPath)" (onDelete)="told.deleted = told.deleted + 1"></core-local-file>
  `,
    class {
      file = file;
      told = told;
    },
  ).nativeElement as HTMLElement;
  // The size and the date appear last, once the metadata was read, so `ngOnInit` is through when
  // this matches.
  await vi.waitFor(() => expect(element.textContent).toMatch(/4 bytes\s+·\s/));
}

const click = (name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click();

async function rename(name: string): Promise<void> {
  await click('Edit');
  const input = page.getByPlaceholder('File name');
  // Waits until `activateEdit` has filled in the current name, which could otherwise replace the
  // new one. So this helper only suits a page that shows a.txt.
  await expect.element(input).toHaveValue('a.txt');
  await input.fill(name);
  await click('Save');
}

it('is renamed', async () => {
  await show();
  await rename('c.txt');
  await vi.waitFor(() => expect(told.renamed).toEqual(['tmp/c.txt']));
  expect([await CoreFile.readFile('tmp/c.txt'), element.querySelector('.item-heading')?.textContent]).toEqual([
    'text',
    'c.txt',
  ]);
});

// An unchanged name is no error, a name in use has its own message, and the rest are not valid as
// names. A single space counts as empty.
it.each<[string, string | undefined]>([
  ['a.txt', undefined],
  ['b.txt', 'core.errorfileexistssamename'],
  ...['', ' ', '.', '..', '../x', 'x/y', 'x\\y'].map((name): [string, string] => [name, 'core.errorrenamefile']),
])('keeps its name when the new one is "%s"', async (name, message) => {
  await show();
  await rename(name);
  await vi.waitFor(() => expect(showError.mock.calls).toEqual(message ? [[message, true]] : []));
  expect([await CoreFile.readFile('tmp/a.txt'), await CoreFile.readFile('tmp/b.txt'), told.renamed]).toEqual([
    'text',
    'neighbour',
    [],
  ]);
  // The unchanged name ends the editing, so the input goes away.
  if (!message) await vi.waitFor(() => expect(element.querySelector('input')).toBeNull());
});

it.each([false, true])('is deleted (gone already: %s)', async (isGone) => {
  await show();
  // The component still holds the entry, and must emit `onDelete` although there is nothing left
  // to remove.
  if (isGone) await CoreFile.removeFile('tmp/a.txt');
  await click('Delete');
  await vi.waitFor(() => expect(told.deleted).toBe(1));
  await expect(CoreFile.getFile('tmp/a.txt')).rejects.toThrow();
});

it('opens, after a question when that may fail, unless somebody else wants the tap', async () => {
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  await show('a.sb9');
  element.querySelector('ion-item')!.click();
  await vi.waitFor(() => expect(opener.open).toHaveBeenCalledOnce());
  expect(ask).toHaveBeenCalledOnce();

  await show('a.txt', 'overrideClick="true" (onClick)="told.clicked = told.clicked + 1"');
  element.querySelector('ion-item')!.click();
  // The one call of the opener is still that of the first page, so this tap only reached
  // `onClick`.
  expect([told.clicked, opener.open.mock.calls.length]).toEqual([1, 1]);
});
