import { Component, Input, type OnChanges, type OnDestroy, type SimpleChanges } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreUserHelper } from '@/core/features/user/services/user-helper';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { PROFILE_PICTURE_UPDATED } from './constants';
import type { CoreUserAvatarData } from './types';

/** A user counts as online for this time after the last action, in milliseconds. */
const TIME_TO_SHOW_USERS = 300000;

/** Shows the picture of a user, or the initials, or a general picture. */
@Component({
  selector: 'core-user-avatar',
  templateUrl: './user-avatar.html',
  styleUrl: './user-avatar.scss',
  standalone: false,
})
export class CoreUserAvatarComponent implements OnChanges, OnDestroy {
  /**
   * Data about the user from any web service: see `CoreUserAvatarData`. The other inputs replace single properties of
   * it.
   */
  @Input() user?: object | null;
  @Input() profileUrl?: string | null;
  /** Whether a tap opens the user's profile. */
  @Input({ transform: isNotOff }) linkProfile = true;
  @Input() fullname?: string | null;
  @Input() userId?: number | null;
  /** Id of the course in which the profile opens. */
  @Input() courseId?: number | null;
  /** Whether there is a mark when the user is online. */
  @Input({ transform: isOn }) checkOnline = false;
  /** Id of the site to which the picture belongs. */
  @Input() siteId?: string;

  avatarUrl?: string;
  initials = '';
  shownName?: string;
  shownUserId?: number;
  shownCourseId?: number;

  private readonly pictureObserver = CoreEvents.on(
    PROFILE_PICTURE_UPDATED,
    ({ userId, picture }) => {
      if (userId === this.shownUserId) this.avatarUrl = picture;
    },
    CoreSites.getCurrentSiteId(),
  );

  private get data(): CoreUserAvatarData | undefined {
    return this.user ?? undefined;
  }

  ngOnChanges({ user, profileUrl }: SimpleChanges): void {
    const { data } = this;
    const userId = this.userId ?? data?.userid ?? data?.id;
    const isOther = this.shownUserId !== undefined && userId !== this.shownUserId && !!(data || userId);
    // another user is shown now, so nothing of the one before may stay
    if (isOther) this.avatarUrl = this.shownName = this.shownUserId = this.shownCourseId = undefined;
    this.shownUserId = userId ?? this.shownUserId;
    this.shownName = this.fullname ?? data?.fullname ?? data?.userfullname ?? this.shownName;
    this.shownCourseId = this.courseId ?? data?.courseid ?? this.shownCourseId;
    this.initials = CoreUserHelper.getUserInitials({ ...data, fullname: this.shownName });
    if (isOther || user || profileUrl) this.setPicture();
  }

  ngOnDestroy(): void {
    this.pictureObserver.off();
  }

  /** Whether the user has done something on the site in the last minutes. */
  isOnline(): boolean {
    const { data } = this;
    if (!data || CoreUtils.isFalseOrZero(data.isonline)) return false;
    if (data.lastaccess) return data.lastaccess * 1000 >= CoreSiteClock.now() - TIME_TO_SHOW_USERS;
    return !!data.isonline && CoreNetwork.isOnline();
  }

  async gotoProfile(event: Event): Promise<void> {
    if (!this.linkProfile || !this.shownUserId) return;
    event.preventDefault();
    event.stopPropagation();
    await CoreNavigator.navigateToSitePath('user', {
      params: { userId: this.shownUserId, courseId: this.shownCourseId },
    });
  }

  loadImageError(): void {
    this.avatarUrl = undefined;
  }

  private setPicture(): void {
    const { data } = this;
    const url: unknown =
      this.profileUrl ??
      data?.profileimageurl ??
      data?.userprofileimageurl ??
      data?.userpictureurl ??
      data?.profileimageurlsmall ??
      data?.urls?.profileimage;
    if (typeof url === 'string') this.avatarUrl = url;
    // For users without a picture, the site sends a general one. The initials are more useful.
    if (this.initials && CoreUrlUtils.isThemeImageUrl(this.avatarUrl)) this.avatarUrl = undefined;
  }
}
