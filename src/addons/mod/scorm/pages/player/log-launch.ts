/*
 * Reports an opened part first to the site's own log and then to analytics, with the address of
 * the matching page on the site.
 */
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreUtils } from '@/core/services/utils';
import { AddonModScorm } from '../../services/scorm';
import type { AddonModScormRecord } from '../../types';

/** Tells the site, and the statistics, that the user has opened a part. */
export async function logLaunch(
  { id, name, popup }: AddonModScormRecord,
  scoId: number,
  organization: string,
  mode: string,
  siteId: string,
): Promise<void> {
  // Failures are ignored, so without a line the event is still handed to analytics.
  await CoreUtils.ignoreErrors(AddonModScorm.logLaunchSco(id, scoId, siteId));
  // Only packages in a popup name the part in the address.
  const query = popup
    ? `?a=${id}&currentorg=${encodeURIComponent(organization)}&scoid=${scoId}&display=popup&mode=${mode}`
    : '';
  await CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws: 'mod_scorm_get_scorm_user_data',
    name,
    data: { id, scoid: scoId, organization, category: 'scorm' },
    url: `/mod/scorm/player.php${query}`,
  });
}
