import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { storeChoice } from '@/addons/messageoutput/classes/stored-choice';
import { updateStored } from '@/core/classes/site/invalidate';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreConstants } from '@/core/constants';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { AddonMessagesPrivacy } from '../../constants';
import { AddonMessages, AddonMessagesProvider } from '../../services/messages';
import type {
  AddonMessagesNotificationPreference,
  AddonMessagesNotificationProcessor,
  AddonMessagesPreferences,
} from '../../types';

/** When the answer is read again after a change, in milliseconds: several changes in a row cost one call. */
const REFRESH_DELAY = 5000;

type LegacyState = 'loggedin' | 'loggedoff';
type ShownPreference = AddonMessagesNotificationPreference & {
  updating?: boolean;
  updatingloggedin?: boolean;
  updatingloggedoff?: boolean;
};

/** Who may write to the user, and how the user hears of it. */
@Component({
  selector: 'page-addon-messages-settings',
  templateUrl: './settings.html',
  styleUrl: './settings.scss',
  standalone: false,
})
export class AddonMessagesSettingsPage implements OnInit, OnDestroy {
  readonly onlyContactsValue = AddonMessagesPrivacy.ONLY_CONTACTS;
  readonly courseMemberValue = AddonMessagesPrivacy.COURSE_MEMBERS;
  readonly siteValue = AddonMessagesPrivacy.EVERYBODY;
  readonly states: LegacyState[] = ['loggedin', 'loggedoff'];

  private readonly site = CoreSites.getRequiredCurrentSite();
  /** Whether there is more to choose than contacts or everybody. */
  readonly advancedContactable = this.site.isVersionGreaterEqualThan('3.6');
  readonly allowSiteMessaging = this.site.canUseAdvancedFeature('messagingallusers');
  readonly groupMessagingEnabled = AddonMessages.isGroupMessagingEnabled();
  /** Whether the site asks separately what happens while the user is logged in, and when not. */
  private readonly loggedInOffLegacyMode = !this.site.isVersionGreaterEqualThan('4.0');

  sendOnEnter = false;
  preferences?: AddonMessagesPreferences;
  preferencesLoaded = false;
  contactablePrivacy?: number | boolean;
  /** What the site has. */
  private previousContactableValue?: number | boolean;
  private refreshTimer?: ReturnType<typeof setTimeout>;
  private isDestroyed = false;

  /** Those that the page is about. On older sites there may be more than one. */
  get notifications(): ShownPreference[] {
    return this.preferences?.components.flatMap(({ notifications }) => notifications) ?? [];
  }

  async ngOnInit(): Promise<void> {
    void this.asyncInit();
    await this.fetchPreferences();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    if (this.refreshTimer === undefined) return;
    clearTimeout(this.refreshTimer);
    void this.updatePreferences();
  }

  async refreshPreferences(refresher?: CoreRefresher | null): Promise<void> {
    await this.updatePreferences();
    refresher?.complete();
  }

  sendOnEnterChanged(): void {
    const { sendOnEnter } = this;
    void CoreConfig.set(CoreConstants.SETTINGS_SEND_ON_ENTER, sendOnEnter ? 1 : 0);
    CoreEvents.trigger(CoreEvents.SEND_ON_ENTER_CHANGED, { sendOnEnter }, this.site.getId());
  }

  async saveContactablePrivacy(value?: number | boolean): Promise<void> {
    if (Number(this.contactablePrivacy) === Number(this.previousContactableValue)) return;
    this.waitForChange();
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      await CoreUser.updateUserPreference('message_blocknoncontacts', String(Number(value)));
      await updateStored<{ blocknoncontacts: number }>(
        AddonMessages.getMessagePreferencesCacheKey(),
        (answer) => void (answer.blocknoncontacts = Number(value)),
      );
      this.previousContactableValue = this.contactablePrivacy;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      this.contactablePrivacy = this.previousContactableValue;
    } finally {
      void modal.dismiss();
      this.updatePreferencesAfterDelay();
    }
  }

  /** Tells the site whether the user gets messages in this way. The switch has changed `processor` already. */
  async changePreference(notification: ShownPreference, processor: AddonMessagesNotificationProcessor): Promise<void> {
    const { preferencekey, processors } = notification;
    const value =
      processors
        .filter(({ enabled }) => enabled)
        .map(({ name }) => name)
        .join(',') || 'none';
    const names = this.loggedInOffLegacyMode ? this.states : ['enabled'];
    notification.updating = true;
    this.waitForChange();
    try {
      await Promise.all(names.map((name) => this.saveChoice(preferencekey, name, value)));
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      processor.enabled = !processor.enabled;
    }
    notification.updating = false;
    this.updatePreferencesAfterDelay();
  }

  /** On sites without conversations. */
  async changePreferenceLegacy(
    notification: ShownPreference,
    processor: AddonMessagesNotificationProcessor,
    state: LegacyState,
  ): Promise<void> {
    const changed = processor[state];
    if (!changed) return;
    const value = notification.processors
      .filter((other) => other[state]?.checked)
      .map(({ name }) => name)
      .join(',');
    notification[`updating${state}`] = true;
    this.waitForChange();
    try {
      await this.saveChoice(notification.preferencekey, changed.name, value);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      changed.checked = !changed.checked;
    }
    notification[`updating${state}`] = false;
    this.updatePreferencesAfterDelay();
  }

  private async saveChoice(preferenceKey: string, state: string, names: string): Promise<void> {
    await CoreUser.updateUserPreference(`${preferenceKey}_${state}`, names);
    await storeChoice(AddonMessages.getMessagePreferencesCacheKey(), preferenceKey, state, names);
  }

  private async asyncInit(): Promise<void> {
    this.sendOnEnter = !!(await CoreConfig.get<number | boolean>(
      CoreConstants.SETTINGS_SEND_ON_ENTER,
      !CorePlatform.isMobile(),
    ));
  }

  private async fetchPreferences(): Promise<void> {
    try {
      const preferences = await AddonMessages.getMessagePreferences();
      if (this.groupMessagingEnabled) this.prepare(preferences);
      this.preferences = preferences;
      this.contactablePrivacy = this.previousContactableValue = preferences.blocknoncontacts;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
    this.preferencesLoaded = true;
  }

  /** Keeps only the preferences for messages, with one switch for each way of delivery. */
  private prepare({ components }: AddonMessagesPreferences): void {
    for (const component of components) {
      component.notifications = component.notifications.filter(
        ({ preferencekey }) => preferencekey === AddonMessagesProvider.NOTIFICATION_PREFERENCES_KEY,
      );
      if (!this.loggedInOffLegacyMode) continue;
      for (const processor of component.notifications.flatMap(({ processors }) => processors)) {
        processor.enabled = !!processor.loggedin?.checked || !!processor.loggedoff?.checked;
      }
    }
  }

  /**
   * Puts off reading the preferences while a change is on its way: the answer might still have the old value, and would
   * turn the switch back. They are read when the page is left at the latest.
   */
  private waitForChange(): void {
    clearTimeout(this.refreshTimer);
  }

  /** Also after a failure, as the site may have got the change all the same. */
  private updatePreferencesAfterDelay(): void {
    clearTimeout(this.refreshTimer);
    // the page was left: the stored answer is updated at once, so that the change is there when the user comes back
    if (this.isDestroyed) return void this.updatePreferences();
    this.refreshTimer = setTimeout(() => {
      this.refreshTimer = undefined;
      void this.updatePreferences();
    }, REFRESH_DELAY);
  }

  private async updatePreferences(): Promise<void> {
    await CoreUtils.ignoreErrors(AddonMessages.invalidateMessagePreferences());
    await this.fetchPreferences();
  }
}
