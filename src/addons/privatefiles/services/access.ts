import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';

/** Names by which a site switches parts of the feature off. */
export const PRIVATE_FILES_FEATURE = 'AddonPrivateFilesPrivateFiles';
export const SITE_FILES_FEATURE = 'AddonPrivateFilesSiteFiles';
export const UPLOAD_FEATURE = 'AddonPrivateFilesUpload';
export const MENU_FEATURE = 'CoreMainMenuDelegate_AddonPrivateFiles';

/** False when there is no site. */
export const isDisabledInSite = (feature: string, site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean =>
  !!site?.isFeatureDisabled(feature);

export const canViewPrivateFiles = (): boolean =>
  !!CoreSites.getCurrentSite()?.canAccessMyFiles() && !isDisabledInSite(PRIVATE_FILES_FEATURE);

export const canViewSiteFiles = (): boolean => !isDisabledInSite(SITE_FILES_FEATURE);

export const canUploadFiles = (): boolean => {
  const site = CoreSites.getCurrentSite();
  return !!site?.canAccessMyFiles() && site.canUploadFiles() && !isDisabledInSite(UPLOAD_FEATURE);
};

/** Whether the site allows any of it. */
export const isPluginEnabled = (): boolean => canViewPrivateFiles() || canViewSiteFiles() || canUploadFiles();
