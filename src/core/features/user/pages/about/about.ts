import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { PROFILE_PICTURE_UPDATED, PROFILE_REFRESHED, SITE_DEFAULT_TIMEZONE } from '../../constants';
import { CoreUser, type CoreUserProfile } from '../../services/user';
import { CoreUserHelper } from '../../services/user-helper';

/** The details of a user. */
@Component({
  selector: 'page-core-user-about',
  templateUrl: './about.html',
  styleUrl: './about.scss',
  standalone: false,
})
export class CoreUserAboutPage implements OnInit, OnDestroy {
  site!: CoreSite;
  userId = 0;
  /** 0 outside of any course. */
  courseId = 0;
  userLoaded = false;
  user?: CoreUserProfile;
  /**
   * Whether the last load has failed. Then the page only has the name and picture that are stored on the device, if
   * any.
   */
  hasFailed = false;
  interests?: string[];
  /** Whether the app has the pages of tags, which open when the user taps an interest. */
  readonly canOpenInterests = buildTabMainRoutes({}).some(({ path }) => path === 'tag');
  hasContact = false;
  hasDetails = false;
  /** Whether the department is shown. It is on the profiles of other users. */
  canShowDepartment = false;
  canChangeProfilePicture = false;
  /** Whether the time zone of the site is known, so that the user's can be shown. */
  displayTimezone = false;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  private profileObserver?: CoreEventObserver;
  /**
   * Whether the user was read again because the picture differs from the one in the site information. That is done only
   * once.
   */
  private hasRetriedPicture = false;

  async ngOnInit(): Promise<void> {
    try {
      this.site = CoreSites.getRequiredCurrentSite();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }

    this.profileObserver = CoreEvents.on(
      PROFILE_REFRESHED,
      ({ user }) => {
        if (this.user && user?.id === this.user.id) this.user.email = user.email;
      },
      this.site.getId(),
    );
    // When a link leads to another user, this page stays and only its parameters change.
    this.paramsSubscription = this.route.queryParams.subscribe((params) => void this.showUser(params));
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.profileObserver?.off();
  }

  async fetchUser(): Promise<void> {
    const { userId } = this;
    try {
      const user = { ...(await this.getProfile()) };
      const { interests, customfields } = user;
      if (userId !== this.userId) return; // the page shows another user by now

      this.interests = interests ? interests.split(',').map((interest) => interest.trim()) : undefined;
      this.hasContact = !!(user.email || user.phone1 || user.phone2 || user.city || user.country || user.address);
      this.hasDetails = !!(user.url || interests || customfields?.length);
      this.fillTimezone(user);
      this.user = user;

      await this.checkUserImageUpdated();
    } catch (error) {
      if (userId === this.userId) void CoreDomUtils.showErrorModalDefault(error, 'core.user.errorloaduser', true);
    }
  }

  async refreshUser(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.ignoreErrors(CoreUser.invalidateUserCache(this.userId));
    await this.fetchUser();
    void refresher?.complete();

    const { courseId, userId, user } = this;
    if (user) CoreEvents.trigger(PROFILE_REFRESHED, { courseId, userId, user }, this.site.getId());
  }

  async changeProfilePicture(): Promise<void> {
    const title = Translate.instant('core.user.newpicture');
    const mimetypes = CoreMimetypeUtils.getGroupMimeInfo('image', 'mimetypes');
    try {
      const { itemid } = await CoreFileUploaderHelper.selectAndUploadFile(-1, title, mimetypes);
      const loading = await CoreDomUtils.showModalLoading('core.sending', true);
      try {
        this.announcePicture(await CoreUser.changeProfilePicture(itemid, this.userId, this.site.getId()));
        void CoreSites.updateSiteInfo(this.site.getId());
        void this.refreshUser();
      } finally {
        await loading.dismiss();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  openInterest(interest: string): void {
    void CoreNavigator.navigateToSitePath('/tag/index', { params: { tagName: interest } });
  }

  /**
   * Reads the profile. Other than the method of `CoreUser`, this tells whether there are no details, or only no
   * connection.
   */
  private async getProfile(): Promise<CoreUserProfile> {
    const { userId, courseId } = this;
    try {
      const user = await CoreUser.getUserFromWS(userId, courseId);
      this.hasFailed = false;
      return user;
    } catch (error) {
      this.hasFailed = !CoreUtils.isWebServiceError(error);
      return CoreUser.getUserFromLocalDb(userId).catch(() => {
        throw error;
      });
    }
  }

  private async showUser(params: Params): Promise<void> {
    const userId = CoreNavigator.getRouteNumberParam('userId', { params }) ?? 0;
    const courseId = CoreNavigator.getRouteNumberParam('courseId', { params }) ?? 0;
    // this also gets the parameters of other pages
    const isNew = !this.userId || (userId && (userId !== this.userId || courseId !== this.courseId));
    if (!isNew) return;

    this.userId = userId;
    this.courseId = courseId;
    this.user = undefined;
    this.userLoaded = this.hasRetriedPicture = false;
    this.canShowDepartment = userId !== this.site.getUserId();
    this.canChangeProfilePicture =
      !courseId &&
      !this.canShowDepartment &&
      this.site.canUploadFiles() &&
      !CoreUser.isUpdatePictureDisabledInSite(this.site);

    await this.fetchUser();
    this.userLoaded = userId === this.userId;
  }

  /**
   * The site information also has a picture of the user. If the two differ, the user has changed it on another device,
   * and both are updated.
   */
  private async checkUserImageUpdated(): Promise<void> {
    if (!this.site.getInfo() || this.user?.id !== this.site.getUserId() || !this.isUserAvatarDirty()) return;

    const isUpdated = await CoreUtils.promiseWorks(CoreSites.updateSiteInfo(this.site.getId()));
    if (isUpdated && this.isUserAvatarDirty() && !this.hasRetriedPicture) {
      this.hasRetriedPicture = true;
      await this.refreshUser();
    } else {
      this.announcePicture(this.user.profileimageurl);
    }
  }

  private isUserAvatarDirty(): boolean {
    return (
      !!this.user &&
      this.normalizeAvatarUrl(this.user.profileimageurl) !==
        this.normalizeAvatarUrl(this.site.getInfo()?.userpictureurl)
    );
  }

  /** Pictures of the site's theme all mean that the user has no picture. */
  private normalizeAvatarUrl(url?: string): string {
    if (!url) return 'undefined';
    return CoreUrlUtils.isThemeImageUrl(url, this.site.getURL()) ? 'default' : url;
  }

  private announcePicture(picture?: string): void {
    CoreEvents.trigger(PROFILE_PICTURE_UPDATED, { userId: this.userId, picture }, this.site.getId());
  }

  private fillTimezone(user: CoreUserProfile): void {
    const siteTimezone = this.site.getStoredConfig('timezone');
    this.displayTimezone = siteTimezone !== undefined;
    if (!this.displayTimezone) return;

    if (user.timezone === SITE_DEFAULT_TIMEZONE) user.timezone = siteTimezone;
    if (user.timezone) user.timezone = CoreUserHelper.translateLegacyTimezone(user.timezone);
  }
}
