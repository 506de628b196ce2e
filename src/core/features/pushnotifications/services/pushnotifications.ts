/*
 * Connects the push service with the sites and the features of the app. At the start it listens to
 * events, prepares badges and the channel, and then registers at the push service in the
 * background. The id that comes back is kept in the device service and sent to the current site,
 * as it is again after a login. A message either goes to the delegate as a tap, or is shown as a
 * local notification and then announced. Counters, device data and site registration are left to
 * helper services.
 */
import { inject, Injectable } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { MAIN_MENU_HANDLER_BADGE_UPDATED } from '@/core/features/mainmenu/constants';
import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreConfig } from '@/core/services/config';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ApplicationInit, getSingletonsInjector, makeSingletonProxy, Push, Translate, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import type { PushMessage, PushOptions } from '@/device';
import { PUSH_CHANNEL, PUSH_NOTIFICATIONS_COMPONENT, SITE_COUNTER } from '../constants';
import type { CorePushNotificationPayload } from '../types';
import type { CorePushNotificationsDeviceData } from './database';
import { CorePushNotificationsCounters } from './pushnotifications/counters';
import { CorePushNotificationsDevice } from './pushnotifications/device';
import type {
  CorePushNotificationsRegisterActions,
  CorePushNotificationsRegistration,
} from './pushnotifications/registration';
import { CorePushNotificationsDelegate } from './pushnotifications-delegate';

/**
 * Receives push notifications, and counts them for badges. Code that needs a push service is only loaded on devices
 * that have one.
 */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsProvider {
  static readonly COMPONENT = PUSH_NOTIFICATIONS_COMPONENT;

  private readonly device = inject(CorePushNotificationsDevice);
  private readonly counters = inject(CorePushNotificationsCounters);
  private readonly logger = CoreLogger.getInstance('CorePushNotificationsProvider');
  /**
   * Belongs to the latest registration and is replaced as a whole by `registerDevice`.
   */
  private reports: Subscription[] = [];

  /** To be called once, when the app starts. */
  async initialize(): Promise<void> {
    // Comes before the first wait, so that a login or a deleted site during the setup is not
    // missed.
    this.followEvents();
    await Promise.all([
      // if this fails, the badges show 0
      this.counters.initializeDatabase().catch((error) => this.logger.error('Error opening the badges', error)),
      this.initializeChannel(),
    ]);
    // the error was logged, and the app works without push notifications
    this.registerDevice().catch(() => undefined);
  }

  /** Registers the device at its push service. Another call updates the options. */
  async registerDevice(): Promise<void> {
    try {
      const registration = await Push.init(await this.getOptions());
      // The old subscriptions end only after `init` has succeeded, so a failed call leaves them
      // working. If they stayed after a successful one, a message could be handled twice.
      this.reports.forEach((report) => report.unsubscribe());
      this.reports = [
        registration.on('notification').subscribe((message) =>
          Zone.run(() => {
            // Callbacks of a plugin can run outside Angular's zone, where changes would not reach
            // the screen, hence `Zone.run` around each of them.
            if (message.registrationType) return;
            this.logger.debug('Received a notification', message);
            this.onMessageReceived(message).catch((error) => this.logger.warn('Error handling a notification', error));
          }),
        ),
        registration.on('registration').subscribe(({ registrationId }) =>
          Zone.run(() => {
            // Must be set first, as the registration on the site reads it from the device service.
            this.device.pushId = registrationId;
            void this.registerOnCurrentSite();
          }),
        ),
        registration
          .on('error')
          .subscribe((error) => Zone.run(() => this.logger.warn('Error with Push plugin', error))),
      ];
    } catch (error) {
      this.logger.warn('The push service could not be initialised', error);
      throw error;
    }
  }

  // Received notifications

  async onMessageReceived(message: PushMessage): Promise<void> {
    const { readPayload, showPushedMessage } = await import('./pushnotifications/messages');
    // Rejects if the message names an account that is not on the device, and then nothing is shown
    // or passed on.
    const payload = await readPayload(message);
    // the app was opened by a tap on the notification
    if (!CoreUtils.isTrueOrOne(payload.foreground)) return this.notificationClicked(payload);

    // The features hear of the message only after it has been shown, and not at all if showing it
    // fails.
    await showPushedMessage(message, payload);
    await this.notifyReceived(message, payload);
  }

  /**
   * Serves two kinds of taps: on a push notification that opened the app, and on a local
   * notification that was shown while the app was open.
   */
  async notificationClicked(payload: CorePushNotificationPayload): Promise<void> {
    // the features are only registered after this
    await ApplicationInit.donePromise;
    await CorePushNotificationsDelegate.clicked(payload);
  }

  async notifyReceived(_: PushMessage, payload: CorePushNotificationPayload): Promise<void> {
    await ApplicationInit.donePromise;
    CorePushNotificationsDelegate.received(payload);
  }

  // Registration on sites

  canRegisterOnKestro(): boolean {
    return this.device.canRegisterOnKestro();
  }

  /**
   * Without a site id, the current site is used. Sends only what has changed, unless
   * `forceUnregister` is set, which removes the device from the site and adds it again. Rejects
   * while there is no push id.
   */
  async registerDeviceOnKestro(siteId?: string, forceUnregister?: boolean): Promise<void> {
    await (await loadRegistration()).register(siteId, forceUnregister);
  }

  /**
   * Tells which steps a registration would take. When `register` is false, the site already has
   * this device.
   */
  async getRegisterDeviceActions(
    data: CorePushNotificationsDeviceData,
    site: CoreSite,
    forceUnregister?: boolean,
  ): Promise<CorePushNotificationsRegisterActions> {
    return (await loadRegistration()).getActions(data, site, forceUnregister);
  }

  async updatePublicKeyOnKestro(site: CoreSite, data: CorePushNotificationsDeviceData): Promise<unknown> {
    return (await loadRegistration()).updatePublicKey(site, data);
  }

  /**
   * If the site can't be reached, the account is remembered for `retryUnregisters`, so the device
   * may stay on the site for a while.
   */
  async unregisterDeviceOnKestro(site?: CoreSite): Promise<void> {
    await (await loadRegistration()).unregister(site);
  }

  /**
   * Rejects when a site answers with an error, but gives up that entry all the same, so that it
   * isn't tried for ever.
   */
  async retryUnregisters(siteId?: string): Promise<void> {
    await (await loadRegistration()).retryUnregisters(siteId);
  }

  /**
   * Undefined until the push service has reported an id.
   */
  getPushId(): string | undefined {
    return this.device.pushId;
  }

  getRequiredRegisterData(): CorePushNotificationsDeviceData {
    return this.device.getRequiredRegisterData();
  }

  getPublicKey(): Promise<string | undefined> {
    return this.device.getPublicKey();
  }

  getPublicKeyForSite(site: CoreSite): Promise<string | undefined> {
    return this.device.getPublicKeyForSite(site);
  }

  // Badges

  /** Changes a counter. Answers the stored value, which is 0 if the counter isn't registered. */
  updateAddonCounter(addon: string, value: number, siteId?: string): Promise<number> {
    return this.counters.updateAddonCounter(addon, value, siteId);
  }

  updateSiteCounter(siteId: string): Promise<number> {
    return this.counters.updateSiteCounter(siteId);
  }

  updateAppCounter(): Promise<number> {
    return this.counters.updateAppCounter();
  }

  getSiteCounter(siteId: string): Promise<number> {
    return this.counters.getAddonBadge(siteId);
  }

  /**
   * Without a name, this reads the sum of the site, which is stored beside the single counters
   * under `SITE_COUNTER`.
   */
  getAddonBadge(siteId?: string, addon = SITE_COUNTER): Promise<number> {
    return this.counters.getAddonBadge(siteId, addon);
  }

  /**
   * A call without a name replaces the stored sum of the site, not one of its counters.
   */
  saveAddonBadge(value: number, siteId?: string, addon = SITE_COUNTER): Promise<number> {
    return this.counters.saveAddonBadge(value, siteId, addon);
  }

  cleanSiteCounters(siteId: string): Promise<void> {
    return this.counters.cleanSiteCounters(siteId);
  }

  // Statistics, under the names that scripts of site plugins use.

  async enableAnalytics(enable: boolean): Promise<void> {
    await CoreAnalytics.enableAnalytics(enable);
  }

  /**
   * The two view events get their own types, and their name and web service move out of the data.
   * With `view_item` and `{ id: 5, name: 'Essay', kestroaction: 'get' }`, the event has the name
   * 'Essay', the `ws` 'get' and the data `{ id: 5 }`. Other events keep their name and data as
   * they are.
   */
  async logEvent(eventName: string, data: CoreAnalyticsData): Promise<void> {
    if (eventName !== 'view_item' && eventName !== 'view_item_list') {
      return CoreAnalytics.logEvent({ type: CoreAnalyticsEventType.PUSH_NOTIFICATION, eventName, data });
    }
    // The defaults stand in for undefined only, for instance for a list that was logged without a
    // name.
    const { name = '', kestroaction = '', ...rest } = data;
    const type = eventName === 'view_item' ? CoreAnalyticsEventType.VIEW_ITEM : CoreAnalyticsEventType.VIEW_ITEM_LIST;
    await CoreAnalytics.logEvent({ type, ws: String(kestroaction), name: String(name), data: rest });
  }

  async logViewEvent(
    id: number | string | undefined,
    name: string | undefined,
    category: string,
    ws: string,
    data?: CoreAnalyticsData,
  ): Promise<void> {
    // The arguments come after `data`, so they win over entries of the same name, even if `id` or
    // `name` is undefined.
    await this.logEvent('view_item', { ...data, id, name, category, kestroaction: ws });
  }

  async logViewListEvent(category: string, ws: string, data?: CoreAnalyticsData): Promise<void> {
    await this.logEvent('view_item_list', { ...data, kestroaction: ws, category });
  }

  /**
   * No subscription is kept, so these listeners stay for as long as the app runs. A second call
   * would make each event count twice.
   */
  private followEvents(): void {
    // the error was logged
    CoreEvents.on(CoreEvents.NOTIFICATION_SOUND_CHANGED, () => void this.registerDevice().catch(() => undefined));
    // The push id may have come while nobody was logged in, when it could not be sent to a site.
    CoreEvents.on(CoreEvents.LOGIN, () => void this.registerOnCurrentSite());
    CoreEvents.on(CoreEvents.SITE_DELETED, (site) => {
      // Both start at once, so a site that can't be reached doesn't keep the counters from being
      // removed.
      const forgetting = [this.unregisterDeviceOnKestro(site), this.cleanSiteCounters(site.getId())];
      Promise.all(forgetting).catch((error) => this.logger.warn("Can't unregister device", error));
    });
    CoreEvents.on(MAIN_MENU_HANDLER_BADGE_UPDATED, ({ handler, value, siteId }) => {
      // Handlers that have no registered counter may send this event too; their values are not
      // stored.
      this.updateAddonCounter(handler, value, siteId).catch((error) =>
        this.logger.error('Error storing a badge', error),
      );
    });

    CoreLocalNotifications.registerClick<CorePushNotificationPayload>(PUSH_NOTIFICATIONS_COMPONENT, (payload) => {
      this.logReaction('kestro_notification_open', payload);
      this.notificationClicked(payload).catch((error) => this.logger.error('Error opening a notification', error));
    });
    CoreLocalNotifications.registerObserver('clear', PUSH_NOTIFICATIONS_COMPONENT, (payload) => {
      this.logReaction('kestro_notification_dismiss', payload);
    });
  }

  private logReaction(eventName: string, payload: object): void {
    void this.logEvent(eventName, { ...payload });
  }

  /**
   * Does nothing without a current site or before the device can register; the next login or push
   * id tries again. Errors end here, as the callers don't wait for the result.
   */
  private async registerOnCurrentSite(): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    if (!siteId || !this.canRegisterOnKestro()) return;
    try {
      await this.registerDeviceOnKestro(siteId);
    } catch (error) {
      this.logger.error("Can't register device", error);
    }
  }

  private async initializeChannel(): Promise<void> {
    // Plugins can't be called before the platform is ready.
    await CorePlatform.ready();
    // Listens before the first creation, so that a change of the language in the meantime still
    // reaches the channel.
    CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, () => this.createDefaultChannel());
    await this.createDefaultChannel();
  }

  /** Creates the notification channel. Another call updates its name, after a change of the language. */
  private async createDefaultChannel(): Promise<void> {
    // Notification channels exist only on Android.
    if (!CorePlatform.isAndroid()) return;
    try {
      await Push.createChannel({ id: PUSH_CHANNEL, description: Translate.instant('core.misc'), importance: 4 });
    } catch (error) {
      this.logger.error('Error changing push channel name', error);
    }
  }

  private async getOptions(): Promise<PushOptions> {
    // The sound is on unless the user can switch it off and has done so. The setting may be stored
    // as a number, so 0 becomes false and 1 true, and a missing one counts as true.
    const sound =
      !CoreLocalNotifications.canDisableSound() ||
      !!(await CoreConfig.get<boolean | number>(CoreConstants.SETTINGS_NOTIFICATION_SOUND, true));
    // The push service gets the sound only through these options, which is why a change of the
    // setting calls `registerDevice` again.
    return {
      android: { sound, icon: 'smallicon', iconColor: CoreConstants.CONFIG.notificoncolor },
      ios: { alert: 'true', badge: true, sound },
      windows: { sound },
    };
  }
}

export const CorePushNotifications = makeSingletonProxy(CorePushNotificationsProvider);

/**
 * The module is loaded on the first call and taken from the cache later. The class comes from the
 * injector, so callers share one instance.
 */
async function loadRegistration(): Promise<CorePushNotificationsRegistration> {
  const { CorePushNotificationsRegistration: Registration } = await import('./pushnotifications/registration');
  return getSingletonsInjector().get(Registration);
}
