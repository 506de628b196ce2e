import { CoreAutoLogout } from '@/core/features/autologout/services/autologout';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreLang } from '@/core/services/lang';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreSites } from '@/core/services/sites';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUpdateManager } from '@/core/services/update-manager';

/** Starts the services that no feature starts. */
export async function initializeServices(): Promise<void> {
  await Promise.all([
    CoreSites.initialize(),
    CoreLang.initialize(),
    CoreTimeUtils.initialize(),
    CoreFilepool.initialize(),
    CoreLocalNotifications.initialize(),
    CoreUpdateManager.initialize(), // waited for: its redirect must be there before the first route guard runs
    CoreAutoLogout.initialize(),
  ]);
}
