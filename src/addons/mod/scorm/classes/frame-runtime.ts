import type { ContentRuntime } from '@/device/content-frame/messages';
import { AddonModScormPlayEvent } from '../constants';
import type { AddonModScormTrack, AddonModScormUserDataMap } from '../types';
import { AddonModScormDataModel12 } from './data-model-12';
import type { AddonModScormPlayResults, AddonModScormPlayStart } from './frame-messages';

type FrameWindow = typeof globalThis & { API?: AddonModScormDataModel12; contentRuntime?: ContentRuntime };

/**
 * Gives a package the object `API`, in the window around it. Everything is answered from memory; what was saved, and what the player has
 * to do then, goes to the app in one piece. The build puts this into the page that holds stored pages of others.
 */
class AddonModScormFrameRuntime implements ContentRuntime {
  /** Names the player for which there is an `API`. */
  private player?: string;
  private api?: AddonModScormDataModel12;
  /** Ids of the parts that have been shown. */
  private readonly seen = new Set<number>();
  private save?: (results: AddonModScormPlayResults) => void;
  /** Whether the page is about to go: where to go then was decided by somebody else. */
  private isLeaving = false;
  private tracks: AddonModScormTrack[] = [];
  private events: AddonModScormPlayEvent[] = [];

  start(data: unknown, save: (results: unknown) => void): void {
    const { player, siteId, scorm, scoId, attempt, userData, mode, canSaveTracks } = data as AddonModScormPlayStart;
    this.save = save;
    this.keep();
    if (this.player === player && this.api) {
      this.api.loadSco(scoId);
      this.api.initialized = false; // the part before may have gone without a word, and this one begins all the same
      this.api.setEl('nav.event', ''); // where it went the last time
      if (this.seen.has(scoId)) this.api.setEl('cmi.core.entry', this.api.getEl('cmi.core.exit') === 'suspend' ? 'resume' : '');
    } else {
      this.player = player;
      this.seen.clear();
      this.api = new AddonModScormDataModel12(siteId, scorm, scoId, attempt, userData, mode, false, canSaveTracks, {
        saveTracks: (_scoId, _attempt, tracks) => {
          this.tracks.push(...tracks);
          return true; // the app keeps them, whatever the site says
        },
        triggerEvent: (name) => this.addEvent(name),
      });
      (globalThis as FrameWindow).API = this.api;
    }
    this.seen.add(scoId);
    this.isLeaving = false;
  }

  leave(): void {
    this.isLeaving = true;
    this.keep();
  }

  /** Saves what a part has said so far: many packages leave that to the goodbye of their page, and some never do it. */
  keep(): void {
    if (this.api?.initialized) this.api.LMSCommit('');
  }

  private addEvent(name: AddonModScormPlayEvent): void {
    if (!this.isLeaving || name === AddonModScormPlayEvent.UPDATE_TOC) this.events.push(name);
    if (name === AddonModScormPlayEvent.UPDATE_TOC) this.send(); // with it, each call ends
  }

  private send(): void {
    if (!this.api || !this.save) return;
    const { tracks, events, api: { scoId, attempt, currentUserData } } = this;
    this.tracks = [];
    this.events = [];
    this.save({ scoId, attempt, tracks, events, values: valuesForRules(currentUserData, scoId) });
  }
}

/** What else the part has, as far as it decides how its values are stored. */
function valuesForRules(userData: AddonModScormUserDataMap, scoId: number): AddonModScormPlayResults['values'] {
  const { 'cmi.core.lesson_status': status = '', 'cmi.core.score.raw': score = '' } = userData[scoId]?.userdata ?? {};
  return { 'cmi.core.lesson_status': status, 'cmi.core.score.raw': score };
}

(globalThis as FrameWindow).contentRuntime = new AddonModScormFrameRuntime();
