/*
 * Lists the badges of a user and opens them beside the list or on a page of their own. The route
 * parameters select a shared source, the list manager loads it, and the split view takes part once
 * the view exists. A first load that fails replaces the list with an error state, while a failed
 * refresh keeps what was there.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { skip, type Subscription } from 'rxjs';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreRouteParamOptions } from '@/core/services/navigator/types';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { isBadgeExpired } from '../../classes/is-expired';
import { AddonBadgesUserBadgesSource } from '../../classes/user-badges-source';
import { AddonBadges } from '../../services/badges';
import type { AddonBadgesUserBadge } from '../../types';

/** The badges that somebody was given. */
@Component({ selector: 'page-addon-badges-user-badges', templateUrl: './user-badges.html', standalone: false })
export class AddonBadgesUserBadgesPage implements AfterViewInit, OnDestroy {
  /**
   * Set by the time `ngAfterViewInit` runs, which is why loading begins there and not in
   * `ngOnInit`.
   */
  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  /**
   * Must stay above `badges`: fields are initialised in order, and that one reads the route.
   */
  private readonly route = inject(ActivatedRoute);

  readonly badges = new CoreListItemsManager<AddonBadgesUserBadge, AddonBadgesUserBadgesSource>(
    findSource({ route: this.route }),
    AddonBadgesUserBadgesPage,
  );
  /**
   * Templates reach nothing but members of their component, so the function is exposed as one.
   */
  readonly isExpired = isBadgeExpired;
  /** In seconds. */
  currentTime = 0;
  /** Whether there is no list, because it could not be loaded. */
  hasFailed = false;

  private isDestroyed = false;
  private paramsSubscription?: Subscription;
  /**
   * The course id is read when the view is logged, not when this field is created.
   */
  private readonly logView = CoreTime.once(() =>
    CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_badges_view_user_badges',
      name: Translate.instant('addon.badges.badges'),
      data: { courseId: this.badges.getSource().COURSE_ID, category: 'badges' },
      url: '/badges/mybadges.php',
    }),
  );

  async ngAfterViewInit(): Promise<void> {
    this.currentTime = CoreSiteClock.timestamp();
    // the router keeps this page when the badges of somebody else are opened, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(this.route)
      .pipe(skip(1))
      .subscribe((params) => {
        // The first value is skipped above because `badges` already began with the source of those
        // parameters. Later values swap the source in place and load again.
        this.badges.setSource(findSource({ params }));
        void this.showBadges();
      });
    // Comes after subscribing, so that parameters which change during this first load aren't
    // missed.
    await this.showBadges();
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.isDestroyed = true;
    this.badges.destroy();
  }

  async refreshBadges(refresher?: HTMLIonRefresherElement | null): Promise<void> {
    const { COURSE_ID, USER_ID } = this.badges.getSource();
    // if one of these calls fails, the old list stays on the screen
    await CoreUtils.ignoreErrors(AddonBadges.invalidateUserBadges(COURSE_ID, USER_ID));
    await CoreUtils.ignoreErrors(this.badges.reload());
    // After a failed reload `loaded` tells whether an older list is still there; only without one
    // does the page show its error state.
    this.hasFailed = !this.badges.loaded;
    await refresher?.complete();
  }

  async tryAgain(complete: () => void): Promise<void> {
    await this.fetchInitialBadges();
    // Runs after a failure too, since `fetchInitialBadges` doesn't pass on errors of loading.
    complete();
  }

  private async showBadges(): Promise<void> {
    await this.fetchInitialBadges();
    // Also starts after a failed load, so the manager is ready when a later try succeeds.
    await this.badges.start(this.splitView);
  }

  private async fetchInitialBadges(): Promise<void> {
    // Remembered before waiting, to notice below whether the source was swapped while this request
    // was running.
    const source = this.badges.getSource();
    try {
      await this.badges.reload();
      this.hasFailed = false;
      void this.logView();
    } catch (error) {
      // the badges of somebody else were opened meanwhile
      if (source !== this.badges.getSource()) return;
      this.hasFailed = true;
      // Drops any items left in the manager, so that the error state doesn't stand beside an old
      // list.
      this.badges.reset();
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error loading badges');
    }
  }
}

/**
 * Takes the route when the page is created and the new parameters when they change, so both cases
 * choose a source by the same rules.
 */
function findSource(options: CoreRouteParamOptions): AddonBadgesUserBadgesSource {
  const courseId = CoreNavigator.getRouteNumberParam('courseId', options) ?? 0;
  const userId = CoreNavigator.getRouteNumberParam('userId', options) ?? CoreSites.getCurrentSiteUserId();
  // The home course stands for the whole site. With a home id of 1, course 1 and a missing course
  // both become 0 and share one source, while course 5 keeps its own.
  return CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonBadgesUserBadgesSource, [
    courseId === CoreSites.getCurrentSiteHomeId() ? 0 : courseId,
    userId,
  ]);
}
