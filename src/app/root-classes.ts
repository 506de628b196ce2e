import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUrl } from '@/core/singletons/url';

// Classes of the root element that tell the version of the app, the version of the site and the site itself, for use in
// styles.
export const APP_VERSION_PREFIX = 'kestroapp-';
const SITE_VERSION_PREFIX = 'version-';
const SITE_URL_PREFIX = 'url-';

/** Adds a class for each level of a version: "version-4", "version-4-1" and "version-4-1-0" for 4.1. */
export function addVersionClasses(prefix: string, release: string): void {
  const [major, minor = '0', patch = '0'] = release.split('.', 3);
  for (const version of [[major], [major, minor], [major, minor, patch]]) {
    CoreDomUtils.toggleModeClass(prefix + version.join('-'), true, { includeLegacy: true });
  }
}

export function addSiteUrlClass(siteUrl: string): void {
  const { domain, port, path } = CoreUrl.parse(siteUrl) ?? {};
  const parts = domain ? [domain.replaceAll('.', '-'), port, path?.replace(/^\/+|\/+$/g, '').replaceAll('/', '-')] : [];
  CoreDomUtils.toggleModeClass(SITE_URL_PREFIX + parts.filter((part) => !!part).join('--'), true);
}

/** Replaces the classes of the site that was shown before. */
export function replaceSiteClasses(release: string, siteUrl: string): void {
  removeSiteClasses();
  addVersionClasses(SITE_VERSION_PREFIX, release);
  addSiteUrlClass(siteUrl);
}

export function removeSiteClasses(): void {
  for (const name of [...CoreDomUtils.getModeClasses()]) {
    if (name.startsWith(SITE_VERSION_PREFIX) || name.startsWith(SITE_URL_PREFIX)) {
      CoreDomUtils.toggleModeClass(name, false, { includeLegacy: true });
    }
  }
}
