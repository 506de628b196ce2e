import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSites } from '@/core/services/sites';
import { AddonLegacyNotificationsNotificationsSource } from './legacy-notifications-source';
import { AddonNotificationsNotificationsSource } from './notifications-source';

/**
 * The notifications that the list and the pages opened from it share. Which ones they are depends on the release of the
 * site.
 */
export function getNotificationsSource(): AddonNotificationsNotificationsSource {
  const isNew = CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('4.0');
  return CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(
    isNew ? AddonNotificationsNotificationsSource : AddonLegacyNotificationsNotificationsSource,
    [],
  );
}
