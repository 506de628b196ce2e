/*
 * Holds the push id and builds from it the record that registration sends to a site and also keeps
 * on the device for later comparison.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CorePlatform } from '@/core/services/platform';
import { Device, Push } from '@/core/singletons';
import type { CorePushNotificationsDeviceData } from '../database';

/** Collects the data about the device that sites get. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsDevice {
  /** Undefined until the device is registered at its push service. */
  pushId?: string;

  canRegisterOnKestro(): boolean {
    return !!this.pushId && CorePlatform.isMobile();
  }

  getRequiredRegisterData(): CorePushNotificationsDeviceData {
    // Callers that can't be sure of a push id check canRegisterOnKestro() first, as register()
    // does.
    if (!this.pushId) throw new CoreError('Cannot get register data because pushID is not set.');
    const { manufacturer, model, platform, version, uuid } = Device;
    // A platform "android" becomes "android-fcm". Stored registrations are looked up by name,
    // model and platform, so another format here would make registered devices look new.
    return {
      appid: CoreConstants.CONFIG.app_id,
      name: manufacturer || '',
      model,
      platform: `${platform}-fcm`,
      version,
      pushid: this.pushId,
      uuid,
    };
  }

  async getPublicKey(): Promise<string | undefined> {
    return CorePlatform.isMobile() ? Push.getPublicKey() : undefined;
  }

  /**
   * Undefined also when the site lacks the function for updating keys; register() then sends no
   * key.
   */
  async getPublicKeyForSite(site: CoreSite): Promise<string | undefined> {
    return site.wsAvailable('core_user_update_user_device_public_key') ? this.getPublicKey() : undefined;
  }
}
