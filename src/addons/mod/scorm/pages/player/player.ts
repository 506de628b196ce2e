import { Component, DestroyRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreIframePlay } from '@/core/components/iframe/iframe';
import type { CoreNavigationBarItem } from '@/core/components/navigation-bar/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { AddonModScormTocComponent } from '../../components/toc/toc';
import { AddonModScormMode, AddonModScormPlayEvent } from '../../constants';
import { AddonModScorm } from '../../services/scorm';
import { AddonModScormHelper, canLaunch } from '../../services/scorm-helper';
import { AddonModScormPlayback } from '../../services/scorm-playback';
import { AddonModScormSync } from '../../services/scorm-sync';
import type {
  AddonModScormAccessInfo,
  AddonModScormPlayEventData,
  AddonModScormRecord,
  AddonModScormTocEntry,
} from '../../types';
import { logLaunch } from './log-launch';
import { openAttempt } from './open-attempt';
import { AddonModScormRuntime } from './runtime';

/** Frames that are smaller than that have no size of their own, in pixels. */
const SMALLEST_SIZE = 100;
/**
 * Time for results before the table of contents is read again, and before an attempt is kept on the device; in
 * milliseconds.
 */
const OFFLINE_TOC_DELAY = 100;
const CONVERSION_DELAY = 200;
/** For so long somebody who goes on waits for results that may open another part, in milliseconds. */
const LONGEST_WAIT = 10000;
/** For so long after the player has gone, an attempt can still go offline, in milliseconds. */
const LAST_EVENTS = 500;

/** Plays a learning package, part by part. */
@Component({ selector: 'page-addon-mod-scorm-player', templateUrl: './player.html', standalone: false })
export class AddonModScormPlayerPage implements OnInit, OnDestroy {
  cmId = 0;
  courseId = 0;
  scorm?: AddonModScormRecord;
  title = '';
  showToc = false;
  /** In pixels. */
  scormWidth?: number;
  scormHeight?: number;
  accessInfo?: AddonModScormAccessInfo;
  mode: string = AddonModScormMode.NORMAL;

  readonly toc: AddonModScormTocEntry[] = [];
  loadingToc = true;
  currentSco?: AddonModScormTocEntry;
  /** Key of the reason why there is nothing to play. */
  errorMessage?: string;
  navigationItems: CoreNavigationBarItem<AddonModScormTocEntry>[] = [];
  /** What the frame shows. */
  src = '';
  play?: CoreIframePlay;
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private siteId = '';
  private moduleUrl = '';
  private newAttempt = false;
  private organizationId?: string;
  private initialScoId?: number;
  private attempt = 0;
  /** The attempt that is shown, when it isn't the last one. */
  private attemptToContinue?: number;
  private offline = false;
  private incomplete = false;
  private runtime?: AddonModScormRuntime;
  private isDestroyed = false;
  private observers: CoreEventObserver[] = [];
  private goOfflineObserver?: CoreEventObserver;
  /** The refresh of the table of contents that goes on, and whether another one has to follow. */
  private refreshing?: Promise<void>;
  private isRefreshDue = false;

  get canSaveTracks(): boolean {
    return this.accessInfo?.cansavetrack !== false;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.siteId = CoreSites.getRequiredCurrentSite().getId();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    this.mode = CoreNavigator.getRouteParam('mode', { route }) || AddonModScormMode.NORMAL;
    this.moduleUrl = CoreNavigator.getRouteParam('moduleUrl', { route }) ?? '';
    this.newAttempt = CoreNavigator.getRouteBooleanParam('newAttempt', { route }) ?? false;
    this.organizationId = CoreNavigator.getRouteParam('organizationId', { route });
    this.initialScoId = CoreNavigator.getRouteNumberParam('scoId', { route });

    try {
      await this.open();
    } catch (error) {
      if (this.isDestroyed) return;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_scorm.errorgetscorm', true);
      void CoreNavigator.backFrom(route, this.destroyRef);
    } finally {
      this.loaded = true;
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.src = '';
    this.runtime?.close();
    this.observers.forEach((observer) => observer.off());
    setTimeout(() => this.goOfflineObserver?.off(), LAST_EVENTS);
    if (!this.scorm) return;
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'scorm' });
    void AddonModScormPlayback.release(this.scorm, this.siteId);
  }

  async openToc(): Promise<void> {
    const { toc, attemptToContinue, currentSco, cmId: moduleId, courseId, accessInfo, mode } = this;
    const sco = await CoreDomUtils.openSideModal<AddonModScormTocEntry>({
      component: AddonModScormTocComponent,
      componentProps: { toc, attemptToContinue, selected: currentSco?.id, moduleId, courseId, accessInfo, mode },
    });
    if (sco) await this.loadSco(sco);
  }

  /**
   * Shows the part that was chosen in the bar below. On a slow line, what the user has just done may still be about to
   * open one before it.
   */
  async goTo(sco: AddonModScormTocEntry): Promise<void> {
    const { currentSco } = this;
    if (!currentSco || !this.toc.slice(this.indexOf(currentSco) + 1, this.indexOf(sco)).some(isLocked))
      return this.loadSco(sco);
    await Promise.race([this.whenSettled(), CoreUtils.wait(LONGEST_WAIT)]);
    if (currentSco === this.currentSco)
      await this.loadSco(AddonModScormHelper.getNextScoFromToc(this.toc, currentSco.id) ?? sco);
  }

  /** Shows a part. The part before can still save its last results. */
  async loadSco(sco: AddonModScormTocEntry): Promise<void> {
    const { scorm, runtime, siteId } = this;
    if (!scorm || !runtime || this.isDestroyed) return;

    this.currentSco = sco;
    this.title = sco.title || scorm.name;
    this.calculateNavigationItems();
    const src = await AddonModScorm.getScoSrc(scorm, sco, siteId).catch((error: unknown) => {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_scorm.errorgetscorm', true);
      return '';
    });
    if (this.isDestroyed || this.currentSco !== sco) return; // the user has left, or has gone on to another part
    this.play = runtime.loadSco(sco.id);
    this.src = src;

    if (sco.scormtype === 'asset') void this.markCompleted(sco);
    void logLaunch(scorm, sco.id, this.organizationId ?? '', this.mode, siteId);
  }

  private async open(): Promise<void> {
    await this.fetchData();
    if (!this.runtime || !this.currentSco) return; // the user has left, or there is nothing to play
    if (this.newAttempt) {
      await this.setStartTime(this.currentSco.id).catch(
        (error: unknown) => void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_scorm.errorgetscorm', true),
      );
    }
    await this.loadSco(this.currentSco);
  }

  /** Reads all that the player needs, as long as the user stays. */
  private async fetchData(): Promise<void> {
    const { courseId, cmId, moduleUrl, siteId } = this;
    const scorm = await AddonModScorm.getScorm(courseId, cmId, {
      moduleUrl,
      siteId,
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
    });
    if (this.isDestroyed) return;
    this.initialize(scorm);

    await AddonModScormSync.waitForSync(scorm.id, siteId);
    await AddonModScormPlayback.recover(scorm, siteId, true);
    const [attempts, accessInfo] = await Promise.all([
      AddonModScorm.getAttemptCount(scorm.id, { cmId, siteId }),
      AddonModScorm.getAccessInformation(scorm.id, { cmId, siteId }),
    ]);
    this.accessInfo = accessInfo;
    if (this.isDestroyed) return;

    const { isNew, ...opened } = await openAttempt(scorm, attempts, {
      mode: this.mode,
      wantsNew: this.newAttempt,
      canSaveTracks: this.canSaveTracks,
      cmId,
      siteId,
      isOpen: () => !this.isDestroyed,
    });
    Object.assign(this, opened);
    this.newAttempt = isNew;
    const [userData] = await Promise.all([
      AddonModScorm.getScormUserData(scorm.id, this.attempt, { cmId, offline: this.offline, siteId }),
      this.fetchToc(),
    ]);
    if (this.isDestroyed) return;
    await AddonModScormPlayback.remember(scorm, siteId);
    const { attempt, mode, offline, canSaveTracks } = this;
    this.runtime = new AddonModScormRuntime(scorm, { siteId, attempt, userData, mode, offline, canSaveTracks });
  }

  private initialize(scorm: AddonModScormRecord): void {
    const { siteId } = this;
    this.scorm = scorm;
    AddonModScormPlayback.block(scorm, siteId);
    this.title = scorm.name;
    this.showToc = AddonModScorm.displayTocInPlayer(scorm);
    if (scorm.popup && Number(scorm.width) > SMALLEST_SIZE) {
      this.scormWidth = Number(scorm.width);
      if (Number(scorm.height) > SMALLEST_SIZE) this.scormHeight = Number(scorm.height);
    }

    const listen = (
      name: AddonModScormPlayEvent,
      act: (data: AddonModScormPlayEventData) => unknown,
    ): CoreEventObserver =>
      CoreEvents.on(name, (data: AddonModScormPlayEventData) => void (data.scormId === scorm.id && act(data)), siteId);
    const goTo =
      (find: typeof AddonModScormHelper.getNextScoFromToc) =>
      async ({ scoId }: AddonModScormPlayEventData): Promise<void> => {
        // a part that has been replaced no longer decides what comes next
        const isCurrent = (): boolean => scoId === this.currentSco?.id;
        // the end of this part may have opened others
        if (isCurrent()) await this.refreshToc();
        const sco = isCurrent() ? find(this.toc, scoId) : undefined;
        if (sco) await this.loadSco(sco);
      };
    this.observers = [
      listen(AddonModScormPlayEvent.UPDATE_TOC, () =>
        setTimeout(() => void this.refreshToc(), this.offline ? OFFLINE_TOC_DELAY : 0),
      ),
      listen(
        AddonModScormPlayEvent.LAUNCH_NEXT_SCO,
        goTo((...params) => AddonModScormHelper.getNextScoFromToc(...params)),
      ),
      listen(
        AddonModScormPlayEvent.LAUNCH_PREV_SCO,
        goTo((...params) => AddonModScormHelper.getPreviousScoFromToc(...params)),
      ),
    ];
    // the last results of an earlier attempt may only be sent now
    this.goOfflineObserver = listen(
      AddonModScormPlayEvent.GO_OFFLINE,
      ({ attempt }) => attempt === this.attempt && this.goOffline(scorm),
    );
  }

  private async fetchToc(): Promise<void> {
    const { scorm, attempt, offline, cmId, siteId, organizationId: organization } = this;
    if (!scorm) return;
    this.loadingToc = true;
    try {
      const options = { offline, cmId, siteId, organization, name: scorm.name };
      this.incomplete = await AddonModScorm.isAttemptIncomplete(scorm.id, attempt, { offline, cmId, siteId });
      const toc = await AddonModScormHelper.getToc(scorm.id, attempt, this.incomplete, options);
      this.toc.splice(0, this.toc.length, ...toc); // the same list: the user may be looking at it
      if (this.currentSco) return;

      if (this.newAttempt && scorm.launch) this.initialScoId = scorm.launch;
      if (this.initialScoId) this.currentSco = AddonModScormHelper.getScoFromToc(this.toc, this.initialScoId);
      this.currentSco ??= await AddonModScormHelper.getFirstSco(scorm.id, attempt, {
        ...options,
        toc: this.toc,
        mode: this.mode,
      });
      if (!this.currentSco?.launch) this.currentSco = this.toc.find(canLaunch); // a heading shows nothing
      if (!this.currentSco) this.errorMessage = 'addon.mod_scorm.errornovalidsco';
    } finally {
      this.loadingToc = false;
    }
  }

  /** Reads the table of contents again. Packages can ask for it faster than it comes. */
  private async refreshToc(): Promise<void> {
    if (this.refreshing) {
      this.isRefreshDue = true;
      return this.refreshing;
    }
    this.refreshing = (async () => {
      do {
        this.isRefreshDue = false;
        if (!this.scorm || this.isDestroyed) return;
        await CoreUtils.ignoreErrors(AddonModScorm.invalidateAllScormData(this.scorm.id, this.siteId));
        await this.fetchToc();
        // the user's results may have opened further parts
        this.calculateNavigationItems();
      } while (this.isRefreshDue);
    })();
    try {
      await this.refreshing;
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_scorm.errorgetscorm', true);
    } finally {
      this.refreshing = undefined;
    }
  }

  /** Resolved when all is stored that the parts have said, and the table of contents shows it. */
  private async whenSettled(): Promise<void> {
    if (this.scorm && (await AddonModScormPlayback.whenStored(this.scorm, this.siteId)))
      await CoreUtils.wait(OFFLINE_TOC_DELAY);
    await CoreUtils.ignoreErrors(this.refreshing);
  }

  private indexOf({ id }: AddonModScormTocEntry): number {
    return this.toc.findIndex((entry) => entry.id === id);
  }

  private calculateNavigationItems(): void {
    this.navigationItems = this.toc
      .filter(({ isvisible }) => isvisible)
      .map((item) => ({
        item,
        title: item.title,
        current: item.id === this.currentSco?.id,
        enabled: !!item.prereq && !!item.launch,
      }));
  }

  /** Goes on with the attempt on the device if the site could not take its results. */
  private async goOffline(scorm: AddonModScormRecord): Promise<void> {
    if (this.offline) return;
    this.setOffline();
    await CoreUtils.wait(CONVERSION_DELAY);
    try {
      await AddonModScormPlayback.keepOffline(scorm, this.attempt, this.siteId);
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.error', true);
    }
    await this.refreshToc();
  }

  private setOffline(): void {
    this.offline = true;
    this.runtime?.setOffline();
  }

  /** Marks an asset as completed when it is shown: assets can't do that themselves. */
  private async markCompleted({ id }: AddonModScormTocEntry): Promise<void> {
    const { scorm, attempt, cmId, siteId } = this;
    const element = 'cmi.core.lesson_status';
    const value = 'completed';
    if (!scorm || !this.canSaveTracks) return;

    const save = (): Promise<void> =>
      AddonModScorm.saveTracks(id, attempt, [{ element, value }], scorm, this.offline, undefined, siteId);
    try {
      await save();
    } catch {
      const data = this.offline
        ? undefined
        : await CoreUtils.ignoreErrors(AddonModScorm.getScormUserData(scorm.id, attempt, { cmId, siteId }));
      if (data && data[id]?.userdata[element] !== value) {
        try {
          await AddonModScormPlayback.keepOffline(scorm, attempt, siteId);
          this.setOffline();
          await save();
        } catch (error) {
          if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.error', true);
        }
      }
    }
    await this.refreshToc();
  }

  /** Tells when a new attempt has begun. */
  private async setStartTime(scoId: number): Promise<void> {
    const { scorm, attempt, offline, cmId, siteId } = this;
    if (!scorm || !this.canSaveTracks) return;
    const tracks = [{ element: 'x.start.time', value: String(CoreSiteClock.timestamp()) }];
    await AddonModScorm.saveTracks(scoId, attempt, tracks, scorm, offline, undefined, siteId);
    if (offline) return;
    await CoreUtils.ignoreErrors(
      AddonModScorm.getAttemptCount(scorm.id, { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }),
    );
  }
}

const isLocked = ({ isvisible, launch, prereq }: AddonModScormTocEntry): boolean => !!isvisible && !!launch && !prereq;
