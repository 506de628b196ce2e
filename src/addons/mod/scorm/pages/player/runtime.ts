import type { CoreIframePlay } from '@/core/components/iframe/iframe';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { AddonModScormDataModel12 } from '../../classes/data-model-12';
import { type AddonModScormPlayStart, readResults } from '../../classes/frame-messages';
import { AddonModScorm } from '../../services/scorm';
import { AddonModScormPlayback } from '../../services/scorm-playback';
import type { AddonModScormRecord, AddonModScormUserDataMap } from '../../types';

interface AttemptSettings {
  siteId: string;
  attempt: number;
  /** What the attempt has when the player opens. */
  userData: AddonModScormUserDataMap;
  mode: string;
  offline: boolean;
  canSaveTracks: boolean;
}

/**
 * What the parts of an attempt talk to. A package has it in the window around it, where this can't reach; there is
 * another one in the app's own window, for packages that scripts of sites show.
 */
export class AddonModScormRuntime {
  private readonly dataModel: AddonModScormDataModel12;
  private readonly player = crypto.randomUUID();

  constructor(
    private readonly scorm: AddonModScormRecord,
    private readonly settings: AttemptSettings,
  ) {
    const { siteId, attempt, userData, mode, offline, canSaveTracks } = settings;
    this.dataModel = new AddonModScormDataModel12(siteId, scorm, 0, attempt, userData, mode, offline, canSaveTracks, {
      saveTracks: (scoId, _attempt, tracks, isOffline, values) =>
        CoreSites.getCurrentSiteId() === siteId &&
        AddonModScorm.saveTracksSync(scoId, attempt, tracks, scorm, isOffline, values),
      triggerEvent: (name, data) => CoreEvents.trigger(name, data, siteId),
    });
    Object.assign(window, { API: this.dataModel });
  }

  /** From now on, calls of the package are about this part. Answers what its frame needs. */
  loadSco(scoId: number): CoreIframePlay {
    const {
      scorm,
      player,
      settings: { siteId, attempt, userData, mode, canSaveTracks },
    } = this;
    this.dataModel.loadSco(scoId);
    const { id, scormStandard, autocommit, auto } = scorm;
    const start: AddonModScormPlayStart = {
      player,
      siteId,
      scorm: { id, scormStandard, autocommit, auto },
      scoId,
      attempt,
      userData,
      mode,
      canSaveTracks,
    };
    return {
      start,
      onResults: (commit, isLeft) => {
        if (!isLeft) this.keep(commit.results);
        return AddonModScormPlayback.take(scorm, commit, isLeft, siteId);
      },
    };
  }

  setOffline(): void {
    this.dataModel.setOffline(true);
  }

  close(): void {
    this.dataModel.commitPending();
  }

  /**
   * Takes over the results of the package, so that a new frame, such as one that follows a part from the web, goes on
   * from there.
   */
  private keep(results: unknown): void {
    const { scoId, attempt, tracks } = readResults(results);
    const { userData } = this.settings;
    if (attempt !== this.settings.attempt || !tracks.length || !(scoId in userData)) return;
    const { [scoId]: data } = userData;
    for (const { element, value } of tracks) {
      data.userdata[element] = value;
      if (element in data.defaultdata) data.defaultdata[element] = value;
    }
    data.defaultdata['cmi.core.entry'] = data.defaultdata['cmi.core.exit'] === 'suspend' ? 'resume' : '';
  }
}
