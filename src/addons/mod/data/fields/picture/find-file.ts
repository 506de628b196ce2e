import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';

/** The first file with this name. */
export const findFile = (files: CoreFileEntry[], name?: string | null): CoreFileEntry | undefined =>
  files.find((file) => CoreFile.getFileName(file) === name);
