/*
 * Reads the details of self enrolment methods and sends the enrolment itself. Details are cached
 * by instance id, and reading and invalidating share one method for the key so that they cannot
 * drift apart. Enrolling has a single good result, true; every refusal becomes an error, and
 * callers tell a wrong key from the rest by its code.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import { ENROL_INVALID_KEY } from '@/core/features/courses/constants';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

export interface AddonEnrolSelfInfo {
  id: number;
  courseid: number;
  type: string;
  name: string;
  /**
   * Text here, unlike the boolean status of an enrolment attempt.
   */
  status: string;
  /** What the site calls the key; absent when there is none. */
  enrolpassword?: string;
}

interface EnrolAnswer {
  status: boolean;
  warnings?: { warningcode: string | number; message: string }[];
}

const ROOT_CACHE_KEY = 'AddonEnrolSelf:';
/**
 * Kept as text because the site may send the code as a number or a string; both are converted
 * before comparing.
 */
const WRONG_KEY_CODES = ['2', '3', '4'];

/** Courses that users enrol in by themselves. */
@Injectable({ providedIn: 'root' })
export class AddonEnrolSelfService {
  async getSelfEnrolmentInfo(instanceId: number, siteId?: string): Promise<AddonEnrolSelfInfo> {
    const site = await CoreSites.getSite(siteId);
    return site.read<AddonEnrolSelfInfo>(
      'enrol_self_get_instance_info',
      { instanceid: instanceId },
      {
        cacheKey: this.getSelfEnrolmentInfoCacheKey(instanceId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
      },
    );
  }

  getSelfEnrolmentInfoCacheKey(instanceId: number): string {
    return ROOT_CACHE_KEY + instanceId;
  }

  async invalidateSelfEnrolmentInfo(instanceId: number, siteId?: string): Promise<void> {
    await invalidate(this.getSelfEnrolmentInfoCacheKey(instanceId), siteId);
  }

  /** Enrols the user. Fails with the code `ENROL_INVALID_KEY` when the key is wrong. */
  async selfEnrol(courseId: number, password = '', instanceId?: number, siteId?: string): Promise<true> {
    const name = 'enrol_self_enrol_user';
    const site = await CoreSites.getSite(siteId);
    // Spreading undefined or 0 adds nothing, so instanceid is left out of the request unless a
    // method was named.
    const params = { courseid: courseId, password, ...(instanceId && { instanceid: instanceId }) };
    const answer = await site.write<EnrolAnswer | undefined>(name, params);
    if (!answer) throw new CoreError(`WS ${name} failed`);
    if (answer.status) return true;

    const { warnings = [] } = answer;
    // Searches all warnings, as the telling one need not be first: with codes 1 and 3 the second
    // is picked.
    const wrongKey = warnings.find(({ warningcode }) => WRONG_KEY_CODES.includes(String(warningcode)));
    if (wrongKey) throw new CoreWSError({ errorcode: ENROL_INVALID_KEY, message: wrongKey.message });
    // No known key problem, so the first warning speaks for all of them and its code is passed on
    // as text.
    if (warnings.length)
      throw new CoreWSError({ message: warnings[0].message, warningcode: String(warnings[0].warningcode) });
    // Reached when the status is false and the site gives no reason.
    throw new CoreError(`WS ${name} failed without warnings`);
  }
}

export const AddonEnrolSelf = makeSingletonProxy(AddonEnrolSelfService);
