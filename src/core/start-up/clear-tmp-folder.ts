import { CoreFile } from '@/core/services/file';

/** Empties the app's temporary folder. */
export async function clearTmpFolder(): Promise<void> {
  try {
    await CoreFile.clearTmpFolder();
  } catch {
    // The folder doesn't exist at the first start. If deleting fails for other reasons, the app can still be used.
  }
}
