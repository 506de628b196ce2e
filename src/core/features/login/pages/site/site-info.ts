import { CoreConstants } from '@/core/constants';
import type { CoreFixedSite } from '@/core/environment';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreUrl } from '@/core/singletons/url';

/**
 * What is shown in the rows of a list of sites. By default, everything; the configuration of the app can switch parts
 * off.
 */
export class CoreLoginSiteFinderSettings {
  displaysitename = true;
  displayimage = true;
  displayalias = true;
  displaycity = true;
  displaycountry = true;
  displayurl = true;
  defaultimageurl?: string;

  constructor() {
    Object.assign(this, CoreConstants.CONFIG.sitefindersettings);
  }
}

/** A site that the user can choose. It comes from the configuration, or from the directory of sites. */
export interface CoreLoginSiteInfo extends CoreFixedSite {
  alias?: string;
  city?: string;
  countrycode?: string;
  /** A style class for the row. */
  className?: string;
}

/** A site, with the texts of its row. */
export interface CoreLoginSiteInfoExtended extends CoreLoginSiteInfo {
  noProtocolUrl: string;
  title: string;
  location: string;
}

/** Adds the lines of their rows to the sites. */
export function extendCoreLoginSiteInfo(
  sites: CoreLoginSiteInfo[],
  settings: CoreLoginSiteFinderSettings,
): CoreLoginSiteInfoExtended[] {
  return sites.map((site) => {
    const name = settings.displaysitename ? site.name : '';
    const alias = (settings.displayalias && site.alias) || '';
    const city = (settings.displaycity && site.city) || '';
    const country = settings.displaycountry && site.countrycode ? CoreUtils.getCountryName(site.countrycode) : '';
    return Object.assign(site, {
      noProtocolUrl: settings.displayurl && site.url ? CoreUrl.removeProtocol(site.url) : '',
      title: name && alias ? `${name} (${alias})` : name + alias,
      location: city && country ? `${city} - ${country}` : city + country,
      imageurl: settings.defaultimageurl && CoreSites.hasDefaultImage(site) ? settings.defaultimageurl : site.imageurl,
    });
  });
}
