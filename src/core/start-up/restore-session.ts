import { CoreSites } from '@/core/services/sites';

/** Goes on with the account that was open when the app ended. */
export async function restoreSession(): Promise<void> {
  await CoreSites.restoreSession();
}
