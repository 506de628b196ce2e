import { inject, Injectable } from '@angular/core';
import type { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Device } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type CorePushNotificationsDeviceData as DeviceData, REGISTERED_DEVICES_TABLE } from '../database';
import { CorePushNotificationsDevice } from './device';
import { CorePushNotificationsPendingRemovals } from './pending-removals';

export interface CorePushNotificationsRegisterActions {
  register: boolean;
  unregister: boolean;
  updatePublicKey: boolean;
}

interface Warnings {
  warnings?: { warningcode: string }[];
}

/** Tells sites to which device they should send notifications, and when to stop. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsRegistration {
  private readonly device = inject(CorePushNotificationsDevice);
  private readonly pending = inject(CorePushNotificationsPendingRemovals);

  async register(siteId?: string, forceUnregister = false): Promise<void> {
    // the device has no push id that the site could use
    if (!this.device.canRegisterOnKestro()) return Promise.reject();

    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    const data: DeviceData = {
      ...this.device.getRequiredRegisterData(),
      publickey: await this.device.getPublicKeyForSite(site),
    };
    if (!data.publickey) delete data.publickey;
    try {
      const actions = await this.getActions(data, site, forceUnregister);
      // the site may not know the device, which is no error
      if (actions.unregister) await CoreUtils.ignoreErrors(this.unregister(site));
      if (actions.register) await this.add(data, site);
      else if (actions.updatePublicKey) await this.renewPublicKey(data, site);
    } finally {
      // the account was added again, so it must not be removed from the site later
      await CoreUtils.ignoreErrors(this.pending.delete(id));
    }
  }

  /** What has to be done so that the site has the current data of the device. */
  async getActions(
    data: DeviceData,
    site: CoreSite,
    forceUnregister = false,
  ): Promise<CorePushNotificationsRegisterActions> {
    if (forceUnregister) return { register: true, unregister: true, updatePublicKey: false };

    const known = await this.findRegistered(data, site.getId()).catch(() => []);
    const match = known.find(({ version, pushid }) => version === data.version && pushid === data.pushid);
    return {
      register: !match,
      unregister: !known.length,
      updatePublicKey: !!match && !!data.publickey && match.publickey !== data.publickey,
    };
  }

  async updatePublicKey(site: CoreSite, { uuid, appid, publickey }: DeviceData): Promise<Warnings | undefined> {
    return publickey
      ? site.write<Warnings>('core_user_update_user_device_public_key', { uuid, appid, publickey })
      : undefined;
  }

  /**
   * Tells a site that the account is deleted from this device. If the site can't be reached, that is tried again later.
   */
  async unregister(site: CoreSite | undefined): Promise<void> {
    if (!site || !CorePlatform.isMobile()) throw new CoreError('Cannot unregister device');
    const siteId = site.getId();
    const params = { appid: CoreConstants.CONFIG.app_id, uuid: Device.uuid };
    // if this fails, the site is told once more, which does no harm
    const forget = (): Promise<void> => CoreUtils.ignoreErrors(this.pending.delete(siteId, site.getToken()));

    let removed: boolean;
    try {
      ({ removed } = await site.write<{ removed: boolean }>('core_user_remove_user_device', params, {
        membersExpected: { removed: 'boolean' },
      }));
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error) && !CoreUtils.isExpiredTokenError(error)) {
        await this.pending.add(site);
        return;
      }
      await forget();
      throw error;
    }

    // When the site has nothing to remove, it is of no use to try again.
    await forget();
    if (!removed) throw new CoreError('Cannot unregister device');
    // when the account was deleted, its table doesn't exist any more
    await CoreUtils.ignoreErrors(this.forgetRegistered(siteId));
  }

  async retryUnregisters(siteId?: string): Promise<void> {
    const sites = await this.pending.getSites(siteId);
    await CoreUtils.allPromises(sites.map((site) => this.unregister(site)));
  }

  private async add(data: DeviceData, site: CoreSite): Promise<void> {
    const [warnings] = await site.write<{ warningcode: string }[][]>('core_user_add_user_device', { ...data });
    if (data.publickey && hasWarning({ warnings }, 'existingkeyforthisuser')) await this.updatePublicKey(site, data);

    CoreEvents.trigger(CoreEvents.DEVICE_REGISTERED_IN_KESTRO, {}, site.getId());
    // if this fails, the device is registered once more the next time
    await CoreUtils.ignoreErrors(this.keep(data, site.getId()));
  }

  private async renewPublicKey(data: DeviceData, site: CoreSite): Promise<void> {
    const answer = await this.updatePublicKey(site, data);
    const siteId = site.getId();
    if (!hasWarning(answer, 'devicedoesnotexist')) {
      await CoreUtils.ignoreErrors(this.keep(data, siteId)); // if this fails, the key is sent once more the next time
      return;
    }
    await this.forgetRegistered(siteId);
    await this.register(siteId);
  }

  private getTable(siteId: string): Promise<CoreDatabaseTableProxy<DeviceData, 'appid' | 'uuid'>> {
    return CoreSites.getSiteTable<DeviceData, 'appid' | 'uuid'>(REGISTERED_DEVICES_TABLE, {
      siteId,
      primaryKeyColumns: ['appid', 'uuid'],
    });
  }

  private async findRegistered(
    { appid, uuid, name, model, platform }: DeviceData,
    siteId: string,
  ): Promise<DeviceData[]> {
    return (await this.getTable(siteId)).getMany({ appid, uuid, name, model, platform });
  }

  private async keep(data: DeviceData, siteId: string): Promise<void> {
    await (await this.getTable(siteId)).insert(data);
  }

  private async forgetRegistered(siteId: string): Promise<void> {
    const { appid, uuid, name, model, platform } = this.device.getRequiredRegisterData();
    await (await this.getTable(siteId)).delete({ appid, uuid, name, model, platform });
  }
}

function hasWarning(answer: Warnings | undefined, code: string): boolean {
  return !!answer?.warnings?.some(({ warningcode }) => warningcode === code);
}
