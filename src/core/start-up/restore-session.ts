import { CoreSites } from '@/core/services/sites';

/** Opens the site that was open when the app was closed. */
export async function restoreSession(): Promise<void> {
  await CoreSites.restoreSession();
}
