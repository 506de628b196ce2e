import { inject, InjectionToken } from '@angular/core';
import { FILE_STORE } from '@/device';
import { keepFile } from './capture/kept-files';
import { pickFile } from './capture/pick-file';
import type { FileStore } from './files/file-store';

export interface ChosenFile {
  name: string;
  /** Address of a copy of the file. The caller has to move or delete it. */
  uri: string;
  mediaType: string;
}

export interface DeviceFileChooser {
  /**
   * Lets the user choose a file. `accept` lists MIME types, separated by commas. Answers `undefined` if the user
   * cancels.
   */
  getFile(accept?: string): Promise<ChosenFile | undefined>;
}

function webFileChooser(files: FileStore): DeviceFileChooser {
  return {
    getFile: async (accept) => {
      const file = await pickFile(accept);
      return file && { name: file.name, uri: await keepFile(files, file, file.name), mediaType: file.type };
    },
  };
}

export const FILE_CHOOSER = new InjectionToken<DeviceFileChooser>('File chooser', {
  providedIn: 'root',
  factory: () => webFileChooser(inject(FILE_STORE)),
});
