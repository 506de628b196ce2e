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

/** How long after doing something a user counts as online, in milliseconds. */
const TIME_TO_SHOW_USERS = 300000;

/** The picture of a user, or the initials, or a picture for anybody. */
@Component({ selector: 'core-user-avatar', templateUrl: './user-avatar.html', styleUrl: './user-avatar.scss', standalone: false })
export class CoreUserAvatarComponent implements OnChanges, OnDestroy {
  /** Any record about a user: see `CoreUserAvatarData` for what is read of it. The other inputs win over it. */
  @Input() user?: object | null;
  @Input() profileUrl?: string | null;
  /** Whether a tap opens the user's profile. */
  @Input({ transform: isNotOff }) linkProfile = true;
  @Input() fullname?: string | null;
  @Input() userId?: number | null;
  /** The course in which the profile opens. */
  @Input() courseId?: number | null;
  /** Whether to mark users who are online. */
  @Input({ transform: isOn }) checkOnline = false;
  /** The site that the picture comes from. */
  @Input() siteId?: string;

  avatarUrl?: string;
  initials = '';
  shownName?: string;
  shownUserId?: number;
  shownCourseId?: number;

  private readonly pictureObserver = CoreEvents.on(PROFILE_PICTURE_UPDATED, ({ userId, picture }) => {
    if (userId === this.shownUserId) this.avatarUrl = picture;
  }, CoreSites.getCurrentSiteId());

  private get data(): CoreUserAvatarData | undefined {
    return this.user ?? undefined;
  }

  ngOnChanges({ user, profileUrl }: SimpleChanges): void {
    const { data } = this;
    const userId = this.userId ?? data?.userid ?? data?.id;
    const isOther = this.shownUserId !== undefined && userId !== this.shownUserId && !!(data || userId);
    // all of it was somebody else's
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

  /** Whether the user was active a moment ago. */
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
    await CoreNavigator.navigateToSitePath('user', { params: { userId: this.shownUserId, courseId: this.shownCourseId } });
  }

  loadImageError(): void {
    this.avatarUrl = undefined;
  }

  private setPicture(): void {
    const { data } = this;
    const url: unknown = this.profileUrl ?? data?.profileimageurl ?? data?.userprofileimageurl ?? data?.userpictureurl
      ?? data?.profileimageurlsmall ?? data?.urls?.profileimage;
    if (typeof url === 'string') this.avatarUrl = url;
    // a site has a picture of its own for people without one, which says less than their initials
    if (this.initials && CoreUrlUtils.isThemeImageUrl(this.avatarUrl)) this.avatarUrl = undefined;
  }
}
