import type { ContentRuntime } from '@/device/content-frame/messages';
import { AddonModScormPlayEvent } from '../constants';
import type { AddonModScormDataMap, AddonModScormTrack, AddonModScormUserDataMap } from '../types';
import { AddonModScormDataModel12 } from './data-model-12';
import { toStoredName } from './data-model-12/elements';
import type { AddonModScormPlayResults, AddonModScormPlayStart } from './frame-messages';

type FrameWindow = typeof globalThis & { API?: AddonModScormDataModel12; contentRuntime?: ContentRuntime };

/** Where packages remember how far the user is: each of them changes with nearly everything that is done. */
const BOOKMARKS = ['cmi.suspend_data', 'cmi.core.lesson_location'];

/**
 * Gives a package the object `API`, in the window around it. Everything is answered from memory; what was saved, and
 * what the player has to do then, goes to the app in one piece. The build puts this into the page that holds stored
 * pages of others.
 */
class AddonModScormFrameRuntime implements ContentRuntime {
  /** Names the player for which there is an `API`. */
  private player?: string;
  private api?: AddonModScormDataModel12;
  /** Ids of the parts that have been shown. */
  private readonly seen = new Set<number>();
  private save?: (results: AddonModScormPlayResults) => void;
  /**
   * Whether the page of the part is being left. Then it has been decided already what comes next, and wishes of the
   * package are ignored.
   */
  private isLeaving = false;
  /** Whether the package is saved without its asking for it. Then there may be nothing new. */
  private isKeeping = false;
  private tracks: AddonModScormTrack[] = [];
  /** What the parts had when they were last saved, under the names that the site uses. */
  private saved: Record<number, AddonModScormDataMap> = {};
  private events: AddonModScormPlayEvent[] = [];

  start(data: unknown, save: (results: unknown) => void): void {
    const { player, siteId, scorm, scoId, attempt, userData, mode, canSaveTracks } = data as AddonModScormPlayStart;
    this.save = save;
    this.keep();
    if (this.player === player && this.api) {
      this.api.loadSco(scoId);
      // the part before may not have finished its session, but this one begins a new one
      this.api.initialized = false;
      // forgets where the part wanted to go the last time
      this.api.setEl('nav.event', '');
      if (this.seen.has(scoId))
        this.api.setEl('cmi.core.entry', this.api.getEl('cmi.core.exit') === 'suspend' ? 'resume' : '');
    } else {
      this.player = player;
      this.seen.clear();
      this.saved = Object.fromEntries(
        Object.entries(userData).map(([id, { userdata }]) => [id, renameElements(userdata, toStoredName)]),
      );
      this.api = new AddonModScormDataModel12(siteId, scorm, scoId, attempt, userData, mode, false, canSaveTracks, {
        saveTracks: (_scoId, _attempt, tracks) => {
          this.tracks.push(...tracks);
          // always successful, as the app stores the values on the device if the site doesn't take them
          return true;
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

  /** Saves what a part has said so far. Many packages only save when their page is closed, and some never do. */
  keep(): void {
    const { api } = this;
    if (!api?.initialized) return;
    const { errorCode } = api;
    this.isKeeping = true;
    api.LMSCommit('');
    this.isKeeping = false;
    // the package may still ask how its own last call went
    api.errorCode = errorCode;
  }

  private addEvent(name: AddonModScormPlayEvent): void {
    if (!this.isLeaving || name === AddonModScormPlayEvent.UPDATE_TOC) this.events.push(name);
    // each call of a package ends with this event, so its results are complete now
    if (name === AddonModScormPlayEvent.UPDATE_TOC) this.send();
  }

  private send(): void {
    if (!this.api || !this.save) return;
    const {
      tracks,
      events,
      api: { scoId, attempt, currentUserData },
    } = this;
    this.tracks = [];
    this.events = [];
    if (this.isKeeping && !tracks.length) return;
    const saved = (this.saved[scoId] ??= {});
    const elements = [...BOOKMARKS, ...tracks.map(({ element }) => element)];
    const before = Object.fromEntries(elements.map((element) => [element, saved[element] ?? '']));
    for (const { element, value } of tracks) saved[element] = value;
    this.save({ scoId, attempt, tracks, before, events, values: valuesForRules(currentUserData, scoId) });
  }
}

const renameElements = (data: AddonModScormDataMap, rename: (name: string) => string): AddonModScormDataMap =>
  Object.fromEntries(Object.entries(data).map(([name, value]) => [rename(name), value]));

/** What else the part has, as far as it decides how its values are stored. */
function valuesForRules(userData: AddonModScormUserDataMap, scoId: number): AddonModScormPlayResults['values'] {
  const { 'cmi.core.lesson_status': status = '', 'cmi.core.score.raw': score = '' } = userData[scoId]?.userdata ?? {};
  return { 'cmi.core.lesson_status': status, 'cmi.core.score.raw': score };
}

(globalThis as FrameWindow).contentRuntime = new AddonModScormFrameRuntime();
