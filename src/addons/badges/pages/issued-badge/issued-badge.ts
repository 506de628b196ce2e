/*
 * Shows one badge, picked by its hash from the list of a user, and lets the reader swipe to its
 * neighbours in that list. The constructor reads the route, `ngOnInit` loads the badge and then
 * starts the swiping, and a refresh drops the stored list before loading again. When loading fails
 * or finds nothing, the fields keep what they had.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { type AddonBadgesDetails, getBadgeDetails } from '../../classes/badge-details';
import { isBadgeExpired } from '../../classes/is-expired';
import { AddonBadgesUserBadgesSource } from '../../classes/user-badges-source';
import { AddonBadges } from '../../services/badges';
import type { AddonBadgesUserBadge } from '../../types';

/** A badge that somebody was given. */
@Component({
  selector: 'page-addon-badges-issued-badge',
  templateUrl: './issued-badge.html',
  styleUrl: './issued-badge.scss',
  standalone: false,
})
export class AddonBadgesIssuedBadgePage implements OnInit, OnDestroy {
  readonly badges: CoreSwipeNavigationItemsManager<AddonBadgesUserBadge, AddonBadgesUserBadgesSource>;
  user?: CoreUserProfile;
  badge?: AddonBadgesUserBadge;
  details: AddonBadgesDetails[] = [];
  /** The course that the badge belongs to, if any. */
  course?: CoreCoursesEnrolledCourse;
  isExpired = false;
  badgeLoaded = false;

  private readonly courseId: number;
  private readonly userId: number;
  private readonly badgeHash: string;
  private isDestroyed = false;
  /**
   * Wrapped in `once` because each refresh loads the badge again and would otherwise log another
   * view.
   */
  private readonly logView = CoreTime.once(({ name, uniquehash }: AddonBadgesUserBadge) =>
    CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_badges_view_user_badges',
      name,
      data: { id: uniquehash, category: 'badges' },
      url: `/badges/badge.php?hash=${uniquehash}`,
    }),
  );

  constructor() {
    const route = inject(ActivatedRoute);
    this.courseId = CoreNavigator.getRouteNumberParam('courseId', { route }) ?? 0;
    // Links to a badge carry just its hash. The page then searches the badges of the current user
    // on the whole site.
    this.userId = CoreNavigator.getRouteNumberParam('userId', { route }) ?? CoreSites.getCurrentSiteUserId();
    this.badgeHash = CoreNavigator.getRouteParam('badgeHash', { route }) ?? '';
    // The tracker finds sources by class and arguments, so coming from the list with the same ids
    // shares its source and its loaded items.
    this.badges = new CoreSwipeNavigationItemsManager(
      CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonBadgesUserBadgesSource, [this.courseId, this.userId]),
    );
  }

  async ngOnInit(): Promise<void> {
    await this.fetchIssuedBadge();
    // Reached after a failure as well, since `fetchIssuedBadge` handles its own errors. Loaded
    // therefore doesn't mean that `badge` is set.
    this.badgeLoaded = true;
    // The page may have been left while the badge was loading; starting then would revive a
    // manager that `ngOnDestroy` has already destroyed.
    if (!this.isDestroyed) await this.badges.start();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.badges.destroy();
  }

  async refreshBadges(refresher?: CoreRefresher | null): Promise<void> {
    // A failure here is ignored so that the refresher still completes.
    await CoreUtils.ignoreErrors(AddonBadges.invalidateUserBadges(this.courseId, this.userId));
    await this.fetchIssuedBadge();
    await refresher?.complete();
  }

  private async fetchIssuedBadge(): Promise<void> {
    const { courseId, userId } = this;
    const user = await CoreUtils.ignoreErrors(CoreUser.getProfile(userId, courseId, true));
    // Without a profile nothing else is loaded, and no error is shown.
    if (!user) return;
    this.user = user;

    try {
      const badge = await this.findBadge();
      if (!badge) return;
      this.badge = badge;
      this.details = getBadgeDetails(badge);
      // Worked out at loading time, in seconds: a badge with `dateexpire` 1000 counts as expired
      // from 1000 on, and one without a date never does.
      this.isExpired = isBadgeExpired(badge, CoreSiteClock.timestamp());
      // The course is an extra. If it can't be loaded, the badge is shown without it, and a course
      // from an earlier load is cleared.
      this.course = badge.courseid
        ? await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(badge.courseid, true))
        : undefined;
      // Not awaited, so the page doesn't wait for analytics.
      void this.logView(badge);
    } catch (error) {
      // No error pops up over another page once this one has been left.
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error getting badge data.');
    }
  }

  /**
   * Finds the badge in the list. If it is missing there, this asks the site again: the stored list may be older than a
   * badge of which the user has just been told.
   */
  private async findBadge(): Promise<AddonBadgesUserBadge | undefined> {
    const { courseId, userId, badgeHash } = this;
    const find = async () =>
      (await AddonBadges.getUserBadges(courseId, userId)).find(({ uniquehash }) => uniquehash === badgeHash);
    const badge = await find();
    if (badge) return badge;
    // Without this, the second search would read the same stored list. A hash that isn't there
    // either costs one more request and gives undefined; a failing request rejects and is reported
    // by `fetchIssuedBadge`.
    await AddonBadges.invalidateUserBadges(courseId, userId);
    return find();
  }
}
