/*
 * Offers choosing a file of any type, on every platform. On mobile devices the entry has an action
 * that opens the chooser through CoreFileUploaderHelper. Elsewhere it has no action: once the list
 * is on the screen, a file input is laid over the entry, and the chosen file goes to the helper
 * from there.
 */
import { Injectable } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreFileUploaderHandler, CoreFileUploaderHandlerData } from '../../types';
import { CoreFileUploaderHelper } from '../fileuploader-helper';
import { addFileInput } from './file-input';

/**
 * Also used as a selector in afterRender, so it has to stay a single class name.
 */
const ENTRY_CLASS = 'core-fileuploader-file-handler';

/** Offers to choose any file. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderFileHandlerService implements CoreFileUploaderHandler {
  name = 'CoreFileUploaderFile';
  priority = 1200;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getSupportedMimetypes(mimetypes: string[]): string[] {
    return mimetypes;
  }

  getData(): CoreFileUploaderHandlerData {
    const data: CoreFileUploaderHandlerData = { title: 'core.fileuploader.file', class: ENTRY_CLASS, icon: 'folder' };
    if (CorePlatform.isMobile()) {
      return {
        ...data,
        // Unlike the other sources, this one passes allowOffline on.
        action: async (maxSize, upload, allowOffline, mimetypes) => ({
          treated: true,
          result: await CoreFileUploaderHelper.chooseAndUploadFile(maxSize, upload, allowOffline, mimetypes),
        }),
      };
    }

    return {
      ...data,
      // Browsers only open the dialog for choosing a file after a real tap on a file input, so one is put over the
      // entry.
      afterRender: (maxSize, upload, allowOffline, mimetypes) => {
        // Takes the first match in the whole document. If the entry isn't rendered, no input is
        // added and a tap does nothing.
        const entry = document.querySelector<HTMLElement>(`.${ENTRY_CLASS}`);
        if (entry) {
          addFileInput(entry, mimetypes, (file) =>
            CoreFileUploaderHelper.uploadFileObject(file, maxSize, upload, allowOffline, file.name),
          );
        }
      },
    };
  }
}

export const CoreFileUploaderFileHandler = makeSingletonProxy(CoreFileUploaderFileHandlerService);
