/*
 * Shows one user's profile, in a course or on the site as a whole, and keeps it right when the
 * route's parameters change under the open page. Each new pair of user and course resets the
 * state, starts swiping where the route asks for it and fetches the profile. A fetched profile
 * then feeds the handler lists and the logging of the view, whose error may still mark the account
 * as deleted, suspended or not enrolled. Since answers can arrive late, the code after a wait
 * checks that its user is still the one shown.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator, type CoreRouteParamOptions } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { CoreUserParticipantsSource } from '../../classes/participants-source';
import { CoreUserSwipeItemsManager } from '../../classes/swipe-manager';
import { PROFILE_REFRESHED } from '../../constants';
import { CoreUser, type CoreUserProfile } from '../../services/user';
import {
  CoreUserDelegate,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '../../services/user-delegate';
import { CoreUserHelper } from '../../services/user-helper';

/** The profile of a user, with everything that can be done there. */
@Component({
  selector: 'page-core-user-profile',
  templateUrl: './profile.html',
  styleUrl: './profile.scss',
  standalone: false,
})
export class CoreUserProfilePage implements OnInit, OnDestroy {
  site!: CoreSite;
  userId!: number;
  /** Undefined when the profile was opened outside of a course. */
  courseId?: number;
  user?: CoreUserProfile;
  rolesFormatted = '';
  communicationHandlers: CoreUserHandlerDisplayData[] = [];
  newPageHandlers: CoreUserHandlerDisplayData[] = [];
  actionHandlers: CoreUserHandlerDisplayData[] = [];
  isLoadingHandlers = false;
  /**
   * Becomes true when the first load of the current user has ended, even if it failed.
   */
  userLoaded = false;
  /** Whether the last load has failed. */
  hasFailed = false;
  isDeleted = false;
  isSuspended = false;
  /**
   * Assumed until the logging of the view says otherwise, so that the profile is not hidden
   * meanwhile.
   */
  isEnrolled = true;
  /** Lets people swipe to the next participant. */
  users?: CoreUserSwipeItemsManager;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  private handlersSubscription?: Subscription;
  private profileObserver?: CoreEventObserver;
  private isDestroyed = false;
  /**
   * Replaced for each user shown. Refreshing calls it again, but the view is recorded just once.
   */
  private logView = this.createLogView();

  private get context(): CoreUserHandlerContext {
    // A course id of 0 counts as no course, just like undefined.
    return this.courseId ? CoreUserHandlerContext.COURSE : CoreUserHandlerContext.SITE;
  }

  /** Whether there is a user that can be shown. */
  get showsProfile(): boolean {
    // A suspended user is still shown, with a message; a deleted or not enrolled one is not.
    return !!this.user && !this.isDeleted && this.isEnrolled;
  }

  ngOnInit(): void {
    try {
      this.site = CoreSites.getRequiredCurrentSite();
      // Only checks that there is a user id, so that a bad link leads back at once. The value
      // itself is read in showUser().
      CoreNavigator.getRequiredRouteNumberParam('userId', { route: this.route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    this.profileObserver = CoreEvents.on(
      PROFILE_REFRESHED,
      ({ user }) => {
        // Takes over the email alone, and only for the same user. The page's own refresh triggers
        // this event too, which changes nothing here.
        if (this.user && user?.id === this.user.id) this.user.email = user.email;
      },
      this.site.getId(),
    );
    // With the user in the path, the parameters are read once. Otherwise they are in the query,
    // whose observable also emits the current ones on subscribing, so the first user needs no call
    // of its own.
    if (this.route.snapshot.params['userId']) {
      void this.showUser({ route: this.route });
    } else {
      // When a link leads to another user, this page stays and only its parameters change.
      this.paramsSubscription = this.route.queryParams.subscribe((params) => void this.showUser({ params }));
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.paramsSubscription?.unsubscribe();
    this.handlersSubscription?.unsubscribe();
    this.profileObserver?.off();
    this.users?.destroy();
  }

  async fetchUser(): Promise<void> {
    // Kept from before the request, to compare with the fields afterwards. If user 4 is requested
    // and the page has moved on to user 6, the answer for 4 is dropped, and so is its error.
    const { userId, courseId } = this;
    // the page may show another user by the time the site answers
    const isGone = (): boolean => userId !== this.userId || courseId !== this.courseId || this.isDestroyed;
    try {
      // The copy is there because the observer in ngOnInit() writes the email into this object,
      // which should not reach the object that the service returned.
      const user = { ...(await CoreUser.getProfile(userId, courseId)) };
      if (isGone()) return;

      this.rolesFormatted = user.roles ? CoreUserHelper.formatRoleList(user.roles) : '';
      this.user = user;
      this.watchHandlers(user);
      this.logView(user);
    } catch (error) {
      if (isGone()) return;
      // An error that the site itself sent does not count as a failed load, while a lost
      // connection does.
      this.hasFailed = !CoreUtils.isWebServiceError(error);
      void CoreDomUtils.showErrorModal(error);
    }
  }

  async refreshUser(refresher?: CoreRefresher): Promise<void> {
    // This must end before the fetch, which could otherwise be answered with the old data.
    await CoreUtils.allPromisesIgnoringErrors([
      // if one of these fails, its old data stay
      CoreUser.invalidateUserCache(this.userId),
      CoreCourses.invalidateUserNavigationOptions(),
      CoreCourses.invalidateUserAdministrationOptions(),
    ]);
    await this.fetchUser();
    // fetchUser() catches its own errors, so the refresher closes after a failed load too.
    void refresher?.complete();

    // Outside of a course, the event carries 0 as the course id.
    const { courseId = 0, userId, user } = this;
    if (user) CoreEvents.trigger(PROFILE_REFRESHED, { courseId, userId, user }, this.site.getId());
  }

  openUserDetails(): void {
    const { courseId, userId } = this;
    void CoreNavigator.navigateToSitePath('user/about', { params: { courseId, userId } });
  }

  handlerClicked(event: Event, handler: CoreUserHandlerDisplayData): void {
    // Handlers need a user, so a click before the profile has arrived does nothing.
    if (this.user) handler.action(event, this.user, this.context, this.courseId);
  }

  private async showUser(options: CoreRouteParamOptions): Promise<void> {
    const userId = CoreNavigator.getRouteNumberParam('userId', options);
    const course = CoreNavigator.getRouteNumberParam('courseId', options);
    // The site home is a course for the site, but a profile opened from there is shown as one
    // outside of any course.
    const courseId = course === this.site.getSiteHomeId() ? undefined : course;
    // this also gets the parameters of other pages
    if (!userId || (userId === this.userId && courseId === this.courseId)) return;

    // The ids change before anything is awaited, because fetchUser() and performLogView() compare
    // them to find out whether their user is still shown.
    Object.assign(this, {
      userId,
      courseId,
      user: undefined,
      userLoaded: false,
      isDeleted: false,
      isSuspended: false,
      isEnrolled: true,
    });
    // The former function may have been used up by the previous user.
    this.logView = this.createLogView();
    this.startSwiping();
    await this.fetchUser();
    // Several loads can overlap. When the one for user 4 ends after the page has gone to user 6,
    // it must not set the flag, and "||=" keeps it from turning a flag that user 6 has already set
    // back to false.
    this.userLoaded ||= userId === this.userId;
  }

  private startSwiping(): void {
    // Swiping is set up once per page, and only in a course and on routes whose data ask for it.
    if (this.users || !this.courseId || this.route.snapshot.data['swipeManagerSource'] !== 'participants') return;
    const search = CoreNavigator.getRouteParam('search', { route: this.route });
    // These must be the same arguments as on the participants page, [2] or [2, 'mei'] for example,
    // to get the source that holds its list.
    const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(
      CoreUserParticipantsSource,
      search === undefined ? [this.courseId] : [this.courseId, String(search)],
    );
    this.users = new CoreUserSwipeItemsManager(source);
    void this.users.start();
  }

  /**
   * Sorts the entries of features by their place on the page. Handlers may need different times to decide whether they
   * have one.
   */
  private watchHandlers(user: CoreUserProfile): void {
    // Kept for the callback below, which can run after the fields have changed.
    const { context, courseId } = this;
    // Also needed on a refresh: two subscriptions would both write the lists, and the old one with
    // entries for the former profile.
    this.handlersSubscription?.unsubscribe();
    this.isLoadingHandlers = !CoreUserDelegate.areHandlersLoaded(user.id, context, courseId);
    this.handlersSubscription = CoreUserDelegate.getProfileHandlersFor(user, context, courseId).subscribe((entries) => {
      const { TYPE_ACTION, TYPE_COMMUNICATION } = CoreUserDelegateService;
      const special = [TYPE_ACTION, TYPE_COMMUNICATION];
      const dataOf = (fits: (type: string) => boolean) =>
        entries.filter(({ type }) => fits(type)).map(({ data }) => data);
      this.communicationHandlers = dataOf((type) => type === TYPE_COMMUNICATION);
      this.actionHandlers = dataOf((type) => type === TYPE_ACTION);
      // Takes whatever is neither an action nor communication, so an entry of an unknown type
      // still has a place. Of the types "newpage", "communication" and "other", two end up here.
      this.newPageHandlers = dataOf((type) => !special.includes(type));
      this.isLoadingHandlers = !CoreUserDelegate.areHandlersLoaded(user.id, context, courseId);
    });
  }

  /**
   * Wraps the logging so that repeated calls of one returned function record a single view.
   */
  private createLogView(): (user: CoreUserProfile) => void {
    return CoreTime.once((user: CoreUserProfile) => void this.performLogView(user));
  }

  /**
   * Records that the profile was viewed. If the site refuses that, the error tells whether the user was deleted,
   * suspended or is no longer enrolled.
   */
  private async performLogView({ id, fullname }: CoreUserProfile): Promise<void> {
    // Read before the request, so that the event below names the course in which the profile was
    // viewed.
    const { courseId } = this;
    try {
      await CoreUser.logView(id, courseId);
    } catch (error) {
      const errorcode = getErrorCode(error);
      if (id !== this.userId) return;
      // Each flag is set from the code, so an unrelated error leaves a normal account: not
      // deleted, not suspended, enrolled. The event below is logged even after a refusal.
      this.isDeleted = errorcode === 'userdeleted' || errorcode === 'wsaccessuserdeleted';
      this.isSuspended = errorcode === 'wsaccessusersuspended';
      this.isEnrolled = errorcode !== 'notenrolledprofile';
    }

    // One's own profile has no query. User 6 gives "?id=6", and in course 2 "?id=6&course=2".
    const query = id === this.site.getUserId() ? '' : `?id=${id}${courseId ? `&course=${courseId}` : ''}`;
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_user_view_user_profile',
      name: `${fullname}: ${Translate.instant('core.publicprofile')}`,
      data: { id, courseid: courseId, category: 'user' },
      url: `/user/profile.php${query}`,
    });
  }
}
