import { inject, Injectable } from '@angular/core';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { CoreWS } from '@/core/services/ws';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScormPlayEvent } from '../../constants';
import type {
  AddonModScormPlayEventData,
  AddonModScormReadOptions,
  AddonModScormRecord,
  AddonModScormTrack,
  AddonModScormUserDataMap,
} from '../../types';
import { AddonModScormOffline } from '../scorm-offline';
import { AddonModScormReads } from './reads';

const FUNCTION = 'mod_scorm_insert_scorm_tracks';
const SENDING = 'saveTracksOnline';

/** Saves what users do in a package, on the site or on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModScormTracks {
  private readonly reads = inject(AddonModScormReads);

  /**
   * @param userData What the parts have, by which the device stores some values differently. Default: what is stored.
   */
  async saveTracks(
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    scorm: AddonModScormRecord,
    offline = false,
    userData?: AddonModScormUserDataMap,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const options = { cmId: scorm.coursemodule, siteId };
    if (offline) {
      userData ??= await this.reads.getScormUserData(scorm.id, attempt, { ...options, offline });
      return AddonModScormOffline.saveTracks(scorm, scoId, attempt, tracks, userData, siteId);
    }
    await this.saveTracksOnline(scorm.id, scoId, attempt, tracks, siteId);
    this.tellSent(scorm.id, scoId, attempt, tracks, options);
  }

  /** Sends tracks, and answers their ids on the site. Until then, nothing syncs the package. */
  async saveTracksOnline(
    scormId: number,
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    siteId?: string,
  ): Promise<number[]> {
    if (!tracks.length) return [];
    const site = await CoreSites.getSite(siteId);
    return CoreSync.whileBlocked(ADDON_MOD_SCORM_COMPONENT, scormId, SENDING, site.getId(), async () => {
      const sent = [scormId, scoId, attempt, tracks, site.getId()] as const;
      void CoreUtils.ignoreErrors(AddonModScormOffline.noteSent(...sent)); // nobody waits for the device
      const params = { scoid: scoId, attempt, tracks };
      const { trackids } = await site.write<{ trackids: number[] }>(FUNCTION, params, {
        membersExpected: { trackids: 'object' },
      });
      // the site has the results, so an error of the stored copy is ignored
      await CoreUtils.allPromisesIgnoringErrors([
        this.reads.rememberTracks(...sent),
        AddonModScormOffline.forgetSent(...sent),
      ]);
      return trackids;
    });
  }

  /** As `saveTracks` in the current site, for scripts that can't wait. Answers whether it went well. */
  saveTracksSync(
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    scorm: AddonModScormRecord,
    offline = false,
    userData: AddonModScormUserDataMap = {},
  ): boolean {
    if (offline) return AddonModScormOffline.saveTracksSync(scorm, scoId, attempt, tracks, userData);
    const isSent = this.saveTracksSyncOnline(scoId, attempt, tracks);
    if (isSent)
      this.tellSent(scorm.id, scoId, attempt, tracks, {
        cmId: scorm.coursemodule,
        siteId: CoreSites.getCurrentSiteId(),
      });
    return isSent;
  }

  /** Sends results and waits for the answer with a synchronous request, which blocks the whole app. */
  saveTracksSyncOnline(scoId: number, attempt: number, tracks: AddonModScormTrack[]): boolean {
    if (!tracks.length) return true;
    const site = CoreSites.getCurrentSite();
    if (!site) return false;
    try {
      const { trackids } = CoreWS.syncCall<{ trackids?: number[] }>(
        FUNCTION,
        { scoid: scoId, attempt, tracks },
        {
          siteUrl: site.getURL(),
          wsToken: site.getToken(),
        },
      );
      return !!trackids;
    } catch {
      // the caller then stores the results on the device
      return false;
    }
  }

  /** Keeps what is stored of the site's answers up to date. */
  async updateUserDataAfterSave(
    scormId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    options?: AddonModScormReadOptions,
  ): Promise<void> {
    if (!tracks.some(({ element }) => element.includes('.'))) return;
    await this.reads.getScormUserData(scormId, attempt, {
      ...options,
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
    });
  }

  private tellSent(
    scormId: number,
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    options: AddonModScormReadOptions,
  ): void {
    // the site has the results, so an error of the stored copy is ignored
    void CoreUtils.ignoreErrors(this.updateUserDataAfterSave(scormId, attempt, tracks, options));
    const data: AddonModScormPlayEventData = { scormId, scoId, attempt };
    CoreEvents.trigger(AddonModScormPlayEvent.DATA_SENT, data, options.siteId);
  }
}
