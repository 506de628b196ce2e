import { type FileStore, TEMPORARY_FOLDER } from '../files/file-store';
import { localUrls } from '../local-urls/local-urls';

/** Stores a file that the user has taken or chosen, with its own name. Answers its address. */
export async function keepFile(files: FileStore, file: Blob, name: string): Promise<string> {
  const path = `${TEMPORARY_FOLDER}/${crypto.randomUUID()}/${name}`;
  await files.write(path, file);

  return localUrls.toUrl(path);
}
