import { Location } from '@angular/common';
import { inject } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { leaveOthersPage } from './start-harmlessly';

/** Opens the site that was open when the app was closed. */
export async function restoreSession(): Promise<void> {
  const location = inject(Location);
  // the browser may have gone back to an address from before the app was loaded again
  leaveOthersPage(location, await CoreSites.getStoredCurrentSiteId().catch(() => undefined));
  await CoreSites.restoreSession();
}
