import { CoreFile } from '@/core/services/file';

/** Empties the app's temporary folder. */
export async function clearTmpFolder(): Promise<void> {
  try {
    await CoreFile.clearTmpFolder();
  } catch {
    // A first start has no such folder, and left-over files are no reason not to start.
  }
}
