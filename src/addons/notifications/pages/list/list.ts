import { type AfterViewInit, Component, ElementRef, inject, type OnDestroy, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Subscription } from 'rxjs';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { findKnownCode } from '@/core/services/lang/standard-codes';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { newDay } from '@/core/singletons/new-day';
import { AddonLegacyNotificationsNotificationsSource } from '../../classes/legacy-notifications-source';
import { AddonNotificationsManager } from '../../classes/notifications-manager';
import { getNotificationsSource } from '../../classes/source';
import { ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, ADDON_NOTIFICATIONS_READ_CRON_EVENT } from '../../constants';
import { AddonNotifications } from '../../services/notifications';
import { AddonNotificationsHelper } from '../../services/notifications-helper';
import type { AddonNotificationsFormattedNotification } from '../../types';

/** Month and day in the order of the language. */
const DATE_FORMAT: Intl.DateTimeFormatOptions = {
  month: 'long',
  day: '2-digit',
  calendar: 'gregory',
  numberingSystem: 'latn',
};
const FADE_TIME = 150;
/** How long a bad line keeps back what the device knows, in milliseconds. */
const PATIENCE = 3000;

interface NotificationsOfDay {
  /** The date, or the key of a text. */
  title: string;
  notifications: AddonNotificationsFormattedNotification[];
}

/** What has happened on the site, day by day. */
@Component({
  selector: 'page-addon-notifications-list',
  templateUrl: './list.html',
  styleUrl: './list.scss',
  standalone: false,
})
export class AddonNotificationsListPage implements AfterViewInit, OnDestroy {
  notifications?: AddonNotificationsManager;
  notificationsByDate: NotificationsOfDay[] = [];
  /** Whether the last page that was asked for, be it the first, could not be loaded. */
  fetchMoreNotificationsFailed = false;
  canMarkAllNotificationsAsRead = false;
  loadingMarkAllNotificationsAsRead = false;

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly deepLinkManager = new CoreMainMenuDeepLinkManager();
  private observers: CoreEventObserver[] = [];
  private pushSubscription?: Subscription;
  private isVisible = false;
  private mustRefresh = false;
  /** How many the site has counted, as the bell shows them. */
  private unread = 0;

  constructor() {
    try {
      this.notifications = new AddonNotificationsManager(getNotificationsSource(), AddonNotificationsListPage);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
    newDay.pipe(takeUntilDestroyed()).subscribe(() => this.loadNotificationsByDate());
  }

  /** Whether there is nothing to tell. Older sites also list what was read. */
  get isEmpty(): boolean {
    const { notifications, notificationsByDate } = this;
    if (!notifications?.loaded || !notifications.completed) return false;
    return notifications.getSource() instanceof AddonLegacyNotificationsNotificationsSource
      ? notifications.empty
      : !notificationsByDate.length;
  }

  async ngAfterViewInit(): Promise<void> {
    this.followChanges();
    void CoreUtils.ignoreErrors(this.showStored());
    try {
      // the bell counts what has come since the list was stored
      await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(this.siteId));
      await this.fetchNotifications(true);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading notifications');
      this.notifications?.reset();
      this.notificationsByDate = [];
      this.fetchMoreNotificationsFailed = true;
    }
    await this.notifications?.start(this.splitView);
    this.deepLinkManager.treatLink();
  }

  ionViewDidEnter(): void {
    this.isVisible = true;
    if (this.mustRefresh) this.refreshWhenSeen();
  }

  ionViewDidLeave(): void {
    this.isVisible = false;
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
    this.pushSubscription?.unsubscribe();
    this.notifications?.destroy();
  }

  async refreshNotifications(refresher?: HTMLIonRefresherElement): Promise<void> {
    // if one of these calls fails, the old list stays on the screen
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(this.siteId));
    await CoreUtils.ignoreErrors(this.fetchNotifications(true));
    void refresher?.complete();
  }

  async fetchMoreNotifications(complete: () => void): Promise<void> {
    try {
      await this.fetchNotifications(false);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading more notifications');
      this.fetchMoreNotificationsFailed = true;
    }
    complete();
  }

  async markAllNotificationsAsRead(): Promise<void> {
    this.loadingMarkAllNotificationsAsRead = true;
    // if this fails, the refresh shows them as unread again
    await CoreUtils.ignoreErrors(AddonNotifications.markAllNotificationsAsRead(this.siteId));
    CoreEvents.trigger(ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, { time: CoreSiteClock.timestamp() }, this.siteId);
    this.notificationsByDate = [];
    await this.refreshNotifications();
  }

  /** Opens a notification, which then counts as read. */
  async readNotification(notification: AddonNotificationsFormattedNotification): Promise<void> {
    await this.notifications?.select(notification);
  }

  /** Takes a notification out of the list, as it counts as read from now on. */
  async deleteNotification(notification: AddonNotificationsFormattedNotification): Promise<void> {
    await AddonNotificationsHelper.markNotificationAsRead(notification, this.siteId);
  }

  async loadMarkAllAsReadButton(): Promise<void> {
    this.loadingMarkAllNotificationsAsRead = true;
    ({ count: this.unread } = await AddonNotifications.getUnreadNotificationsCount(undefined, this.siteId));
    this.canMarkAllNotificationsAsRead = this.unread > 0;
    this.loadingMarkAllNotificationsAsRead = false;
  }

  /** On a bad line, the user sees the notifications as they were the last time, until the site answers. */
  private async showStored(): Promise<void> {
    await CoreUtils.wait(PATIENCE);
    if (!this.notifications || this.notifications.loaded || this.fetchMoreNotificationsFailed) return;
    await this.notifications.getSource().loadStored();
    this.loadNotificationsByDate();
  }

  private followChanges(): void {
    this.observers = [
      CoreEvents.on(ADDON_NOTIFICATIONS_READ_CRON_EVENT, () => this.refreshWhenSeen(), this.siteId),
      CoreEvents.on(
        ADDON_NOTIFICATIONS_READ_CHANGED_EVENT,
        ({ id, time }) => void this.removeRead(id, time),
        this.siteId,
      ),
    ];
    this.pushSubscription = CorePushNotificationsDelegate.on('receive').subscribe(({ notif, site }) => {
      if (!this.isVisible) this.mustRefresh = true;
      else if (CoreUtils.isTrueOrOne(notif) && CoreSites.isCurrentSite(site)) void this.refreshNotifications();
    });
  }

  private refreshWhenSeen(): void {
    // without a line, the stored list would bring back what was read since
    this.mustRefresh = !this.isVisible || !CoreNetwork.isOnline();
    if (!this.mustRefresh) void this.refreshNotifications();
  }

  private async fetchNotifications(reload: boolean): Promise<void> {
    // at the same moment: what comes later would be counted, but missing in the list
    void this.loadMarkAllAsReadButton();
    await (reload ? this.notifications?.reload() : this.notifications?.load());
    this.fetchMoreNotificationsFailed = false;
    this.loadNotificationsByDate();
  }

  private loadNotificationsByDate(): void {
    const { items = [] } = this.notifications ?? {};
    const code = findKnownCode();
    const format = new Intl.DateTimeFormat(code, DATE_FORMAT);
    const toDay = (time: number): string =>
      code ? format.format(time) : CoreTimeUtils.userDate(time, 'core.strftimedayshort');
    const today = toDay(Date.now());
    const showsRead = this.notifications?.getSource() instanceof AddonLegacyNotificationsNotificationsSource;
    const days = new Map<string, AddonNotificationsFormattedNotification[]>();
    for (const notification of items) {
      if (notification.read && !showsRead) continue; // the user has read it since the list was stored
      const date = toDay(notification.timecreated * 1000);
      const title = date === today ? 'core.today' : date;
      days.set(title, [...(days.get(title) ?? []), notification]);
    }
    this.notificationsByDate = [...days].map(([title, notifications]) => ({ title, notifications }));
  }

  private async removeRead(id: number | undefined, time: number): Promise<void> {
    const notification =
      id === undefined ? undefined : this.notifications?.items.find((candidate) => candidate.id === id);
    if (!notification) return;
    Object.assign(notification, { read: true, timeread: time });

    const row = this.element.querySelector(`[data-notification="${id}"]`);
    // behind another page, the animation would not be seen, and the browser might put it off
    const fades = this.isVisible && !CorePlatform.prefersReducedMotion();
    // this fails if the row was removed meanwhile
    if (fades) await row?.animate({ opacity: [1, 0.1] }, FADE_TIME).finished.catch(() => undefined);
    this.notificationsByDate = this.notificationsByDate
      .map(({ title, notifications }) => ({
        title,
        notifications: notifications.filter((candidate) => candidate !== notification),
      }))
      .filter(({ notifications }) => notifications.length);
    if (this.notificationsByDate.length || this.notifications?.completed) {
      const { unread } = this;
      await this.loadMarkAllAsReadButton();
      // others have come meanwhile
      if (this.unread && this.unread >= unread) this.refreshWhenSeen();
    }
    // the page is empty, but the site has more notifications
    else await CoreUtils.ignoreErrors(this.fetchNotifications(false));
  }
}
