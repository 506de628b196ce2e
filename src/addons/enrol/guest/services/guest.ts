/*
 * Reads what a site says about a guest enrolment method and has it check guest passwords. The
 * details are cached by instance id and can be read or invalidated for a given site, while the
 * password calls work on the current site only. Callers should ask whether the check is available
 * before they send a password.
 */
import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

export interface AddonEnrolGuestInfo {
  id: number;
  courseid: number;
  type: string;
  name: string;
  /** Whether guests may come in. */
  status: boolean;
  passwordrequired: boolean;
}

export interface AddonEnrolGuestPasswordAnswer {
  validated: boolean;
  /** What may help after a wrong password. */
  hint?: string;
}

const ROOT_CACHE_KEY = 'AddonEnrolGuest:';
/** Key under which earlier versions of the app stored the same answer. */
const FORMER_CACHE_KEY = 'qzCourses:guestinfo:';
const VALIDATE_FUNCTION = 'enrol_guest_validate_password';

/** Courses that people can look into without being enrolled. */
@Injectable({ providedIn: 'root' })
export class AddonEnrolGuestService {
  async getGuestEnrolmentInfo(instanceId: number, siteId?: string): Promise<AddonEnrolGuestInfo> {
    const site = await CoreSites.getSite(siteId);
    const params = { instanceid: instanceId };
    // The details sit inside instanceinfo in the answer; callers get the inner object.
    const answer = await site.read<{ instanceinfo: AddonEnrolGuestInfo }>('enrol_guest_get_instance_info', params, {
      cacheKey: this.getGuestEnrolmentInfoCacheKey(instanceId),
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
    });
    return answer.instanceinfo;
  }

  getGuestEnrolmentInfoCacheKey(instanceId: number): string {
    return ROOT_CACHE_KEY + instanceId;
  }

  async invalidateGuestEnrolmentInfo(instanceId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Both entries have to go, or the one under the former key would stay valid: for instance 7
    // these are AddonEnrolGuest:7 and qzCourses:guestinfo:7.
    await Promise.all([
      site.invalidateWsCacheForKey(this.getGuestEnrolmentInfoCacheKey(instanceId)),
      site.invalidateWsCacheForKey(FORMER_CACHE_KEY + instanceId),
    ]);
  }

  /** Whether the site can tell if a password is right. */
  isValidateGuestAccessPasswordAvailable(): boolean {
    // Without a current site the optional chain gives undefined, which becomes false.
    return !!CoreSites.getCurrentSite()?.wsAvailable(VALIDATE_FUNCTION);
  }

  async validateGuestAccessPassword(instanceId: number, password: string): Promise<AddonEnrolGuestPasswordAnswer> {
    const site = CoreSites.getCurrentSite();
    // Sent with write and not with read, without a cache key; when there is no current site the
    // password counts as wrong and nothing is sent.
    return site
      ? site.write<AddonEnrolGuestPasswordAnswer>(VALIDATE_FUNCTION, { instanceid: instanceId, password })
      : { validated: false };
  }
}

export const AddonEnrolGuest = makeSingletonProxy(AddonEnrolGuestService);
