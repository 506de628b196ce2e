import type { CoreSite } from '@/core/classes/site/site';

// Small, as the app asks at each start.

/** Whether a site gives packages to the app. */
export const canGetTrustedFile = (site?: CoreSite): boolean => !!site?.wsAvailable('core_h5p_get_trusted_h5p_file');

/** Whether a site wants its contents to be played online only. */
export const isH5POfflineDisabled = (site?: CoreSite): boolean =>
  !!site && (site.isOfflineDisabled() || site.isFeatureDisabled('NoDelegate_H5POffline'));
