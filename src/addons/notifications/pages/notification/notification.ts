/*
 * Shows one notification, which is looked up in the list's source first, then in the navigation
 * parameters, and last on the site by its id. What is found is brought to the list's format,
 * displayed and marked as read, and after that the page searches for actions the user can take on
 * it. A swipe manager is created just when the notification came from the list's source, and it is
 * destroyed with the page. If nothing is found, the error is shown and the page is left again.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { getNotificationsSource } from '../../classes/source';
import { AddonNotificationSwipeItemsManager } from '../../classes/swipe-manager';
import { ADDON_NOTIFICATIONS_LIST_LIMIT as PAGE_LENGTH, AddonNotificationsReadFilter } from '../../constants';
import { AddonNotifications } from '../../services/notifications';
import { AddonNotificationsHelper } from '../../services/notifications-helper';
import type { AddonNotificationsFormattedNotification } from '../../types';

type AnyNotification = AddonNotificationsFormattedNotification | CorePushNotificationPayload;

/** One notification, from the list or as it was pushed. */
@Component({
  selector: 'page-addon-notifications-notification',
  templateUrl: './notification.html',
  styleUrl: './notification.scss',
  standalone: false,
})
export class AddonNotificationsNotificationPage implements OnInit, OnDestroy {
  notification?: AddonNotificationsFormattedNotification;
  /** Lets the user go on to the next notification of the list. */
  notifications?: AddonNotificationSwipeItemsManager;
  actions: CoreLinkHandlerAction[] = [];
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  async ngOnInit(): Promise<void> {
    let found: AnyNotification;
    try {
      found = await this.findNotification();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }

    // A pushed payload has no subject, which tells the two types apart. From here on the page
    // works with the list's format, whichever way the notification came.
    this.notification = 'subject' in found ? found : await AddonNotifications.convertPushToMessage(found);
    // shown before the actions are known, as finding them can take long on a bad line
    this.loaded = true;
    // Not awaited, so the search for actions starts without waiting for it.
    void AddonNotificationsHelper.markNotificationAsRead(found);
    await this.loadActions(this.notification);
    // A payload without an id has nothing the view could be logged under.
    if (found.id) await this.logView(Number(found.id));
  }

  ngOnDestroy(): void {
    this.notifications?.destroy();
  }

  runAction({ action }: CoreLinkHandlerAction): void {
    action(CoreSites.getCurrentSiteId());
  }

  /** Finds out what can be done with what the notification is about. */
  async loadActions({ contexturl, customdata, courseid }: AddonNotificationsFormattedNotification): Promise<void> {
    const { appurl } = customdata;
    const url = appurl || contexturl;
    if (!url) return;

    const getActions = (address?: string | null) =>
      CoreContentLinksDelegate.getActionsFor(address ?? '', courseid, undefined, customdata);
    // The address for the app goes first, and the general one is tried when that gives no actions.
    // If appurl yields none and contexturl yields two, those two are shown.
    const actions = appurl ? await getActions(appurl) : [];
    if (!actions.length && contexturl) actions.push(...(await getActions(contexturl)));
    // With an address there is thus at least one button. Without any address the method has
    // returned above, and the list of actions stays empty.
    this.actions = actions.length
      ? actions
      : [{ message: 'core.view', icon: 'fas-eye', action: (siteId) => this.openInBrowser(siteId) }];
  }

  async openInBrowser(siteId?: string): Promise<void> {
    const { customdata, contexturl } = this.notification ?? {};
    const url = customdata?.appurl || contexturl;
    if (url) await (await CoreSites.getSite(siteId)).openInBrowserWithAutoLogin(url);
  }

  private async findNotification(): Promise<AnyNotification> {
    const { route } = this;
    const id = CoreNavigator.getRouteNumberParam('id', { route });
    const source = id === undefined ? undefined : getNotificationsSource();
    // The source may have no items yet, in which case the search goes on below.
    const listed = source?.getItems()?.find((candidate) => candidate.id === id);
    if (source && listed) {
      this.notifications = new AddonNotificationSwipeItemsManager(source);
      // Awaited before the notification is returned, so swiping is set up by the time the page
      // displays it.
      await this.notifications.start();
      return listed;
    }

    // A notification handed over on navigation saves asking the site. With neither that nor an id
    // there is nothing to search for, and the error below ends the search.
    const given = CoreNavigator.getRouteParam<AnyNotification>('notification', { route });
    const found = given ?? (id === undefined ? undefined : await this.findOnSite(id));
    if (!found) throw new CoreError(Translate.instant('addon.notifications.notificationnotfound'));
    return found;
  }

  /** For when the browser has reloaded the page. What was open counts as read, and has left the list. */
  private async findOnSite(id: number): Promise<AddonNotificationsFormattedNotification | undefined> {
    // A page shorter than PAGE_LENGTH is the last one. With a length of 20 and 45 notifications,
    // the offsets 0, 20 and 40 are asked for, and the 5 on the third page end the loop. With
    // exactly 40, the third page is empty and ends it too.
    for (let offset = 0; ; offset += PAGE_LENGTH) {
      const page = await AddonNotifications.getNotificationsWithStatus(AddonNotificationsReadFilter.BOTH, { offset });
      const found = page.find((notification) => notification.id === id);
      if (found || page.length < PAGE_LENGTH) return found;
    }
  }

  private async logView(id: number): Promise<void> {
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_message_get_messages',
      name: Translate.instant('addon.notifications.notifications'),
      data: { id, category: 'notifications' },
      url: `/message/output/popup/notifications.php?notificationid=${id}&offset=0`,
    });
  }
}
