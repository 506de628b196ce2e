/*
 * Shows the user's devices by platform and lets each be switched on or off. The list is fetched,
 * grouped and marked for the template; a switch writes to the site at once, while the stored list
 * is renewed only after a pause. `refreshTimer` is set just while such a renewal is due, and
 * leaving the page brings it forward.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { AddonMessageOutputAirnotifier } from '../../services/airnotifier';
import type {
  AddonMessageOutputAirnotifierDevice,
  AddonMessageOutputAirnotifierDeviceRecord,
  AddonMessageOutputAirnotifierPlatformGroup,
} from '../../types';

/** Platforms as people write them, by what the site calls them. */
const PLATFORM_NAMES: Partial<Record<string, string>> = { android: 'Android', ios: 'iOS' };

/** When the stored list is read again after a change, in milliseconds. */
const REFRESH_DELAY = 5000;

/** The user's devices, each of which can get notifications or not. */
@Component({
  selector: 'page-addon-message-output-airnotifier-devices',
  templateUrl: './devices.html',
  standalone: false,
})
export class AddonMessageOutputAirnotifierDevicesPage implements OnInit, OnDestroy {
  platformDevices: AddonMessageOutputAirnotifierPlatformGroup[] = [];
  devicesLoaded = false;
  hasFailed = false;
  private refreshTimer?: ReturnType<typeof setTimeout>;

  getPlatformName(platform: string): string {
    // Upper and lower case don't matter, and a platform without an entry is shown as it came.
    return PLATFORM_NAMES[platform.toLowerCase()] ?? platform;
  }

  async ngOnInit(): Promise<void> {
    await this.fetchDevices();
  }

  ngOnDestroy(): void {
    // No timer means that no change waits for a renewal. Otherwise it is done now, or the next
    // visit could show the old state from the store.
    if (this.refreshTimer === undefined) return;
    clearTimeout(this.refreshTimer);
    void this.updateDevices();
  }

  async refreshDevices(refresher?: CoreRefresher | null): Promise<void> {
    await CoreUtils.ignoreErrors(AddonMessageOutputAirnotifier.invalidateUserDevices());
    await this.fetchDevices();
    // Reached after a failure as well, since `fetchDevices` catches its errors; the refresher
    // would go on spinning otherwise.
    refresher?.complete();
  }

  /** Tells the site whether a device gets notifications. The switch has changed `device` already. */
  async enableDevice(device: AddonMessageOutputAirnotifierDevice, enable: boolean): Promise<void> {
    device.updating = true;
    try {
      await AddonMessageOutputAirnotifier.enableDevice(device.id, enable);
      this.updateDevicesAfterDelay();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      // The site has not taken the change, so the switch goes back to where it was.
      device.enable = !enable;
    }
    device.updating = false;
  }

  private async fetchDevices(): Promise<void> {
    try {
      this.formatDevices(await AddonMessageOutputAirnotifier.getUserDevices());
      this.hasFailed = false;
    } catch (error) {
      // Devices from an earlier fetch stay in `platformDevices`.
      this.hasFailed = true;
      void CoreDomUtils.showErrorModal(error);
    }
    this.devicesLoaded = true;
  }

  /** Groups them by platform. The newest of each comes first. */
  private formatDevices(devices: AddonMessageOutputAirnotifierDeviceRecord[]): void {
    const pushId = CorePushNotifications.getPushId();
    const groups = new Map<string, AddonMessageOutputAirnotifierDevice[]>();
    for (const device of devices) {
      const group = groups.get(device.platform) ?? [];
      // Without a push id no device is the current one; a bare comparison could match two missing
      // ids.
      group.push({ ...device, enable: !!device.enable, current: !!pushId && device.pushid === pushId });
      groups.set(device.platform, group);
    }
    // Groups keep the order in which their platforms first appear. `android-fcm` is shown as
    // `android`.
    this.platformDevices = Array.from(groups, ([platform, group]) => ({
      platform: platform.replace('-fcm', ''),
      devices: group.sort((a, b) => b.timemodified - a.timemodified),
    }));
  }

  private updateDevicesAfterDelay(): void {
    // Each change starts the wait anew: switches at 0 and 3 seconds lead to a single renewal at 8.
    clearTimeout(this.refreshTimer);
    this.refreshTimer = setTimeout(() => {
      // Tells `ngOnDestroy` that nothing is due any more.
      this.refreshTimer = undefined;
      void this.updateDevices();
    }, REFRESH_DELAY);
  }

  private async updateDevices(): Promise<void> {
    await CoreUtils.ignoreErrors(AddonMessageOutputAirnotifier.invalidateUserDevices());
    // Fetched only to fill the store again. The page keeps the devices it shows, whose switches
    // are up to date already.
    await CoreUtils.ignoreErrors(AddonMessageOutputAirnotifier.getUserDevices());
  }
}
