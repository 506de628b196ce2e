import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonBadgesUserBadge } from '../types';
import { areBadgesEnabled } from './is-enabled';

export type * from '../types';

/** The badges that people were given: on the whole site, with the course id 0, or in one course. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesProvider {
  readonly isPluginEnabled = areBadgesEnabled;

  getBadgesCacheKey(courseId: number, userId: number): string {
    return `qzaBadges:badges:${courseId}:${userId}`;
  }

  async getUserBadges(courseId: number, userId: number, siteId?: string): Promise<AddonBadgesUserBadge[]> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.read<{ badges?: AddonBadgesUserBadge[] } | null>(
      'core_badges_get_user_badges',
      { courseid: courseId, userid: userId },
      {
        cacheKey: this.getBadgesCacheKey(courseId, userId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
      },
    );
    if (!answer?.badges) throw new CoreError('Invalid badges response');
    return answer.badges.map(withAlignment);
  }

  async invalidateUserBadges(courseId: number, userId: number, siteId?: string): Promise<void> {
    await invalidate(this.getBadgesCacheKey(courseId, userId), siteId);
  }
}

export const AddonBadges = makeSingletonProxy(AddonBadgesProvider);

/** Older sites call the alignment "competencies". Some send alignments without a name, which can't be shown. */
function withAlignment(badge: AddonBadgesUserBadge): AddonBadgesUserBadge {
  const alignment = badge.alignment ?? badge.competencies;
  const isUnknown = !!alignment?.length && !alignment[0].targetname;
  // the site answers names as HTML
  return { ...badge, name: CoreTextUtils.cleanTags(badge.name), alignment: isUnknown ? undefined : alignment };
}
