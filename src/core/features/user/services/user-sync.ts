/*
 * Sends the stored preferences that count as changed, for one site or for several through the base
 * class. Which value wins is decided behind CoreUser.syncUserPreference, preference by preference.
 */
import { Injectable } from '@angular/core';
import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreUser } from './user';
import { CoreUserOffline } from './user-offline';

const SYNC_ID = 'preferences';

/** Sends preferences that were changed offline. */
@Injectable({ providedIn: 'root' })
export class CoreUserSyncProvider extends CoreSyncBaseProvider {
  static readonly AUTO_SYNCED = 'core_user_autom_synced';

  constructor() {
    super('CoreUserSync');
  }

  /** @param siteId All accounts that are logged in by default. */
  async syncPreferences(siteId?: string): Promise<void> {
    await this.syncOnSites('all user preferences', (id) => this.syncSitePreferences(id), siteId);
  }

  async syncSitePreferences(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    // A call during a running sync of the same site gets that sync's promise, so two passes don't
    // run side by side.
    return (
      this.getOngoingSync(SYNC_ID, siteId) ??
      this.addOngoingSync(SYNC_ID, this.performSyncSitePreferences(siteId), siteId)
    );
  }

  protected async performSyncSitePreferences(siteId: string): Promise<void> {
    const preferences = await CoreUserOffline.getChangedPreferences(siteId);
    // One rejection rejects the whole pass, but the other preferences that were started still run
    // on.
    await Promise.all(preferences.map(({ name }) => CoreUser.syncUserPreference(name, siteId)));
  }
}

export const CoreUserSync = makeSingletonProxy(CoreUserSyncProvider);
