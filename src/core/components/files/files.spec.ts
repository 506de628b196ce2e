/*
 * Renders `core-files` with four entries and reads back the names of its child elements and the
 * pictures above the rows. Then it adds a file to the same array, to see that the pictures follow.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

beforeEach(() => useLoggedInSite());

it('shows a row for each file, and pictures above them', async () => {
  const [text, picture] = ['a.txt', 'b.png'].map((filename) => ({
    filename,
    fileurl: `https://other.example/${filename}`,
  }));
  const files: (CoreFileEntry & { embedType?: string })[] = [
    text,
    picture,
    { ...text, embedType: 'h5p' },
    await CoreFile.writeFile('tmp/c.txt', ''),
  ];
  const fixture = showTemplate(
    '<core-files [files]="files" showInline="true" canDownload="0" [extraHtml]="[undefined, undefined, \'extra\']"></core-files>',
    class {
      files = files;
    },
  );
  const nativeElement = fixture.nativeElement as HTMLElement;
  const tags = (): string[] =>
    Array.from(nativeElement.querySelector('core-files')!.children, ({ localName }) => localName);
  const pictures = (): string[] =>
    Array.from(nativeElement.querySelectorAll<HTMLImageElement>('core-format-text img'), ({ alt }) => alt);

  // The entry with an `embedType` gets no row, but the text at its index still shows as the
  // `ion-item`.
  expect(tags()).toEqual(['core-format-text', 'core-file', 'core-file', 'ion-item', 'core-local-file']);
  await vi.waitFor(() => expect(pictures()).toEqual(['b.png']));
  // The array itself stays the same, so Angular sees no new input. Only the differ in `ngDoCheck`
  // can notice the added file.
  files.push({ ...picture, filename: 'd.png' });
  fixture.detectChanges();
  await vi.waitFor(() => expect(pictures()).toEqual(['b.png', 'd.png']));
});
