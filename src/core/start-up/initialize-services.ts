import { CoreAutoLogout } from '@/core/features/autologout/services/autologout';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreLang } from '@/core/services/lang';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUpdateManager } from '@/core/services/update-manager';

/** Initializes services that don't belong to a feature. */
export async function initializeServices(): Promise<void> {
  await Promise.all([
    CoreSites.initialize(),
    CoreLang.initialize(),
    CoreTimeUtils.initialize(),
    CoreFilepool.initialize(),
    CoreLocalNotifications.initialize(),
    // the start waits for this, as the first route guard needs the page that an update may want to open
    CoreUpdateManager.initialize(),
    CoreAutoLogout.initialize(),
  ]);
}
