/*
 * Lets the user choose which notifications come and by which processor, and sends a switch to the
 * site as soon as it is changed. Loading the preferences selects a processor, and the components
 * shown are those that belong to it. When sending fails, the switch is put back and the error is
 * shown. Each attempt to send also restarts a timer, and the preferences are fetched anew when it
 * runs out or when the page is destroyed before that.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { storeChoice } from '@/addons/messageoutput/classes/stored-choice';
import {
  AddonMessageOutputDelegate,
  type AddonMessageOutputProcessorDisplayData,
} from '@/addons/messageoutput/services/messageoutput-delegate';
import { updateStored } from '@/core/classes/site/invalidate';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreConstants } from '@/core/constants';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { AddonNotifications } from '../../services/notifications';
import { AddonNotificationsHelper } from '../../services/notifications-helper';
import type {
  AddonNotificationsPreferences,
  AddonNotificationsPreferencesComponent,
  AddonNotificationsPreferencesNotification,
  AddonNotificationsPreferencesNotificationProcessor,
  AddonNotificationsPreferencesProcessor,
  AddonNotificationsPreferencesState,
} from '../../types';

/**
 * These are also the properties under which a processor keeps its states, so a name can be used
 * directly to look one up.
 */
type StateName = 'loggedin' | 'loggedoff';

/**
 * Selected at first if the site offers it, otherwise the first processor of the site is.
 */
const PUSH_PROCESSOR = 'airnotifier';
/**
 * In milliseconds, counted from the last change.
 */
const UPDATE_DELAY = 5000;

/** Which notifications the user wants, and on which ways. */
@Component({
  selector: 'page-addon-notifications-settings',
  templateUrl: './settings.html',
  styleUrl: './settings.scss',
  standalone: false,
})
export class AddonNotificationsSettingsPage implements OnInit, OnDestroy {
  preferences?: AddonNotificationsPreferences;
  /** What can come on the way of delivery that is shown. */
  components: AddonNotificationsPreferencesComponent[] = [];
  currentProcessorName = PUSH_PROCESSOR;
  processorHandlers: AddonMessageOutputProcessorDisplayData[] = [];
  preferencesLoaded = false;
  notificationSound = false;
  readonly canChangeSound = CoreLocalNotifications.canDisableSound();
  readonly loggedInOffLegacyMode = !CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('4.0');
  readonly stateNames: StateName[] = ['loggedin', 'loggedoff'];

  private updateTimer?: ReturnType<typeof setTimeout>;
  /**
   * Each successful load calls this, also after a refresh, but one visit to the page is to count
   * as one view.
   */
  private readonly logView = CoreTime.once(
    () =>
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'core_message_get_user_notification_preferences',
        name: Translate.instant('addon.notifications.notificationpreferences'),
        data: { category: 'notifications' },
        url: '/message/notificationpreferences.php',
      }),
  );

  async ngOnInit(): Promise<void> {
    if (this.canChangeSound) {
      // The sound is on until the user has chosen otherwise. The choice is stored as 1 or 0, hence
      // the conversion.
      this.notificationSound = !!(await CoreConfig.get<boolean | number>(
        CoreConstants.SETTINGS_NOTIFICATION_SOUND,
        true,
      ));
    }
    await this.fetchPreferences();
  }

  ngOnDestroy(): void {
    // A running timer means that the preferences still have to be fetched after a change. That is
    // done at once instead of being dropped with the page.
    if (!this.updateTimer) return;
    clearTimeout(this.updateTimer);
    void this.updatePreferences();
  }

  async fetchPreferences(): Promise<void> {
    try {
      const preferences = await AddonNotifications.getNotificationPreferences();
      const { processors } = preferences;
      // Keeps the user's selection on a refresh. If the site has just email and popup, in this
      // order, email is shown.
      const processor = processors.find(({ name }) => name === this.currentProcessorName) ?? processors[0];
      if (!processor) throw new CoreError('No processor found');

      // The site says what is off, while the page has a switch for what is on: a disableall of 1
      // gives false here.
      preferences.enableall = !CoreUtils.isTrueOrOne(preferences.disableall);
      this.preferences = AddonNotificationsHelper.formatPreferences(preferences);
      // Must come after the preferences are set, as it takes the components from them.
      this.loadProcessor(processor);
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
    // Set after a failure too, so the page does not go on waiting.
    this.preferencesLoaded = true;
  }

  async refreshPreferences(refresher?: CoreRefresher): Promise<void> {
    // if this fails, the stored preferences are shown again
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationPreferences());
    await this.fetchPreferences();
    refresher?.complete();
  }

  loadProcessor(processor: AddonNotificationsPreferencesProcessor): void {
    this.currentProcessorName = processor.name;
    this.components = AddonNotificationsHelper.getProcessorComponents(
      processor.name,
      this.preferences?.components ?? [],
    );
    // A processor gets a link to further settings just when it has some and is supported, so the
    // list below holds one entry or none.
    const data =
      processor.hassettings && processor.supported ? AddonMessageOutputDelegate.getDisplayData(processor) : undefined;
    this.processorHandlers = data ? [data] : [];
  }

  changeProcessor(name: string): void {
    const processor = this.preferences?.processors.find((candidate) => candidate.name === name);
    if (processor) this.loadProcessor(processor);
  }

  openExtraPreferences({ page, pageParams }: AddonMessageOutputProcessorDisplayData): void {
    void CoreNavigator.navigateToSitePath(page, { params: pageParams });
  }

  /** Sends what the user has just switched. */
  async changePreference(notification: AddonNotificationsPreferencesNotification): Promise<void> {
    const entry = this.findEntry(notification);
    if (!entry) return;
    const isSent = await this.send(entry, 'enabled', notification, ({ enabled }) => enabled);
    // The switch has changed the entry before this method is called, so negating it restores the
    // old value: turned from true to false and refused, it is true again.
    if (!isSent) entry.enabled = !entry.enabled;
  }

  /** The same on older sites, which ask whether the user is there. */
  async changePreferenceLegacy(
    notification: AddonNotificationsPreferencesNotification,
    stateName: StateName,
  ): Promise<void> {
    const state = this.findEntry(notification)?.[stateName];
    if (!state) return;
    // The state brings its own name for the preference, and the other processors are judged by the
    // same state. For 'loggedin', a processor that is checked under 'loggedoff' alone does not
    // count.
    const isSent = await this.send(state, state.name, notification, (processor) => processor[stateName]?.checked);
    if (!isSent) state.checked = !state.checked;
  }

  async enableAll(enable: boolean): Promise<void> {
    const { preferences } = this;
    if (!preferences) return;
    const loading = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      // The second argument says whether to disable everything, hence the negation. The empty list
      // leaves the single preferences as they are.
      await CoreUser.updateUserPreferences([], !enable);
      // Changes the stored copy as well, so reading it before the next fetch gives the new choice.
      // If no preferences are stored, nothing is changed.
      await updateStored<{ preferences?: AddonNotificationsPreferences }>(
        AddonNotifications.getNotificationPreferencesCacheKey(),
        ({ preferences: stored }) => void (stored && (stored.disableall = !enable)),
      );
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      preferences.enableall = !enable;
    } finally {
      await this.updatePreferencesAfterDelay();
      await loading.dismiss();
    }
  }

  async changeNotificationSound(enabled: boolean): Promise<void> {
    // if this fails, the choice only applies until the app is closed
    await CoreUtils.ignoreErrors(CoreConfig.set(CoreConstants.SETTINGS_NOTIFICATION_SOUND, enabled ? 1 : 0));
    CoreEvents.trigger(CoreEvents.NOTIFICATION_SOUND_CHANGED, { enabled }, CoreSites.getCurrentSiteId());
    // Lets notifications that are already scheduled take on the new choice.
    void CoreLocalNotifications.rescheduleAll();
  }

  /** Stores what the site has now, once the user has finished. It may also have got a change that has failed here. */
  async updatePreferencesAfterDelay(): Promise<void> {
    // Each change starts the wait again, so several quick ones lead to a single fetch. After
    // changes at 0, 3 and 6 seconds, it comes at 11.
    clearTimeout(this.updateTimer);
    this.updateTimer = setTimeout(() => void this.updatePreferences(), UPDATE_DELAY);
    // if the app ends before that, the next start must not show the old ones, or send them with the next change
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationPreferences());
  }

  async updatePreferences(): Promise<void> {
    // Cleared before anything is awaited. A change made during the fetch can then set its own
    // timer without losing it here, and leaving the page does not start a second fetch.
    this.updateTimer = undefined;
    // Needed again, as the preferences may have been read and stored since the timer was started.
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationPreferences());
    // if this fails, the page asks again when it is opened the next time
    await CoreUtils.ignoreErrors(AddonNotifications.getNotificationPreferences());
  }

  private findEntry({ processorsByName }: AddonNotificationsPreferencesNotification) {
    // Undefined if this kind of notification cannot come by the processor that is shown. The
    // callers then send nothing.
    return processorsByName?.[this.currentProcessorName];
  }

  /** A site takes all ways at once on which a kind of notification is to come. Answers whether it has. */
  private async send(
    changed: AddonNotificationsPreferencesNotificationProcessor | AddonNotificationsPreferencesState,
    stateName: string,
    { preferencekey, processors }: AddonNotificationsPreferencesNotification,
    isOn: (processor: AddonNotificationsPreferencesNotificationProcessor) => boolean | undefined,
  ): Promise<boolean> {
    // Built from the current state of all processors, so the switch must have been changed before.
    // With airnotifier and email on and popup off, it is 'airnotifier,email'. With all of them
    // off, the joined text is empty and 'none' is sent instead.
    const value =
      processors
        .filter(isOn)
        .map((processor) => processor.name)
        .join(',') || 'none';
    changed.updating = true;
    try {
      await CoreUser.updateUserPreference(`${preferencekey}_${stateName}`, value);
      // Comes after the site has accepted the value, so a refused choice does not get into the
      // stored preferences.
      await storeChoice(AddonNotifications.getNotificationPreferencesCacheKey(), preferencekey, stateName, value);
      return true;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return false;
    } finally {
      // Runs after success and failure alike. The entry stays marked as updating until the stored
      // preferences have been invalidated.
      await this.updatePreferencesAfterDelay();
      changed.updating = false;
    }
  }
}
