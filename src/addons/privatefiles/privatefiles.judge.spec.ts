/*
 * Describes uploads of private files to the judge, which plays them with the given seeds and
 * compares what was saved with what the site has. Uploads go through the real page; only the
 * choice of a file is replaced.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { privateArea } from '../../../demo-site/data/private-files';
import { CoreFileUploaderHelperProvider } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import { judge } from '@/testing/judge';
import { AddonPrivateFilesIndexPage } from './pages/index/index';
import { ADDON_PRIVATEFILES_SCHEMA } from './services/database';
import { AddonPrivateFilesSyncCronHandler } from './services/handlers/sync-cron';

judge('the site has each file that somebody has uploaded once', {
  username: 'aino',
  schemas: [ADDON_PRIVATEFILES_SCHEMA],
  syncs: [AddonPrivateFilesSyncCronHandler],
  seeds: [1, 2],
  begin(play) {
    const { demoSite } = play;
    // Grows with every upload, so that the size tells files with the same name apart.
    let size = 0;
    const area = privateArea(demoSite.user('aino'));
    const open = async (): Promise<AddonPrivateFilesIndexPage> => {
      const page = play.open(AddonPrivateFilesIndexPage);
      page.ngOnInit();
      // Loading goes on after ngOnInit has returned, so the page is handed out only when it is
      // done.
      await play.until(() => page.filesLoaded, 'the files are shown');
      return page;
    };
    return Promise.resolve({
      // a site adds a number to the name of a second file
      onSite: () =>
        demoSite.files
          .list(area)
          .map(({ path, content }) => `${path.slice(area.length, area.length + 4)} ${content.size}`),
      acts: {
        open,
        async upload() {
          const page = await open();
          // people often have files with the same names, such as those of a camera
          const name = play.pickFrom(['plan', 'sand']);
          // The first upload has one byte, the second two, and so on.
          const content = 'x'.repeat(++size);
          const file = await CoreFile.writeFile(`${CoreFileProvider.TMPFOLDER}/${name}.txt`, content);
          vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile').mockResolvedValue(file);
          // The label has the form that onSite returns, such as "plan 1"; four letters of the name
          // are enough there, even for "plan (1).txt".
          await play.save(play.add(), `${name} ${content.length}`, () => page.uploadFile());
          play.close(page);
        },
      },
    });
  },
});
