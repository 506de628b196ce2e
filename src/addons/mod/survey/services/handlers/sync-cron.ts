/*
 * Lets the cron service send waiting answers at the shared sync interval. The sync code is
 * imported when the handler runs, not when it is registered, and a failed sync rejects execute, so
 * the caller learns of it.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_SURVEY_SYNC_INTERVAL } from '../../constants';

/** Sends answers made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveySyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModSurveySyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { AddonModSurveySync } = await import('../survey-sync');
    await AddonModSurveySync.syncAllSurveys(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_SURVEY_SYNC_INTERVAL;
  }
}

export const AddonModSurveySyncCronHandler = makeSingletonProxy(AddonModSurveySyncCronHandlerService);
