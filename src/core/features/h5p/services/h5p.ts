/*
 * Gives the rest of the app one service through which H5P packages are requested from a site and
 * the objects that check, store and play them are reached. Those objects are built once with the
 * service and share one framework and one core. A request finds the site, asks it for the package
 * and keeps the answer under a key made from the address; the invalidating methods build the same
 * key or its beginning. Questions about what a site allows are passed on to functions that take
 * the site itself.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreQueueRunner } from '@/core/classes/queue-runner';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { canGetTrustedFile, isH5POfflineDisabled } from '../classes/availability';
import { CoreH5PCore } from '../classes/core';
import { CoreH5PFramework } from '../classes/framework';
import { CoreH5PPlayer } from '../classes/player';
import { CoreH5PStorage } from '../classes/storage';
import { treatH5PUrl } from '../classes/urls';
import { CoreH5PValidator } from '../classes/validator';
import type { CoreH5PDisplayOptions } from '../types';

/** The way to all that plays H5P contents in the app. */
@Injectable({ providedIn: 'root' })
export class CoreH5PProvider {
  protected readonly ROOT_CACHE_KEY = 'CoreH5P:';

  /** Packages are installed one after the other. */
  readonly queueRunner = new CoreQueueRunner(1);
  /**
   * Field initializers run from top to bottom, and each of the following objects gets earlier ones
   * in its constructor. Moving this line down would hand `undefined` to them.
   */
  readonly h5pFramework = new CoreH5PFramework();
  readonly h5pValidator = new CoreH5PValidator(this.h5pFramework);
  readonly h5pCore = new CoreH5PCore(this.h5pFramework);
  readonly h5pStorage = new CoreH5PStorage(this.h5pCore, this.h5pFramework);
  readonly h5pPlayer = new CoreH5PPlayer(this.h5pCore, this.h5pStorage);

  async canGetTrustedH5PFile(siteId?: string): Promise<boolean> {
    return this.canGetTrustedH5PFileInSite(await CoreSites.getSite(siteId));
  }

  /**
   * The default also applies when `undefined` is passed, so a caller without a site asks about the
   * current one.
   */
  canGetTrustedH5PFileInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return canGetTrustedFile(site);
  }

  /** The package as the site gives it to the app, with all libraries that it needs. */
  async getTrustedH5PFile(
    url: string,
    options: CoreH5PDisplayOptions = {},
    ignoreCache = false,
    siteId?: string,
  ): Promise<CoreWSFile> {
    const site = await CoreSites.getSite(siteId);
    // An option that is left out counts as off: with `{}`, all four parameters are sent as 0.
    // `icon` isn't sent.
    const flag = (isOn?: boolean): number => (isOn ? 1 : 0);
    const { files, warnings } = await site.read<{ files: CoreWSFile[]; warnings?: CoreWSExternalWarning[] }>(
      'core_h5p_get_trusted_h5p_file',
      {
        url: this.treatH5PUrl(url, site.getURL()),
        frame: flag(options.frame),
        export: flag(options.export),
        embed: flag(options.embed),
        copyright: flag(options.copyright),
      },
      {
        cacheKey: this.getTrustedH5PFileCacheKey(url),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        ...(ignoreCache && { getFromCache: false, emergencyCache: false }),
      },
    );
    // Only the first warning is reported, and it comes before the check for files, so that the
    // site's own reason wins over "File not found".
    if (warnings?.[0]) throw new CoreWSError(warnings[0]);
    if (!files[0]) throw new CoreError('File not found');
    return files[0];
  }

  /**
   * Uses the address as the caller gave it, not the treated one that is sent. To invalidate an
   * answer, pass the same text as for the request.
   */
  getTrustedH5PFileCacheKey(url: string): string {
    return this.getTrustedH5PFilePrefixCacheKey() + url;
  }

  getTrustedH5PFilePrefixCacheKey(): string {
    return `${this.ROOT_CACHE_KEY}trustedH5PFile:`;
  }

  async invalidateGetTrustedH5PFile(url: string, siteId?: string): Promise<void> {
    await invalidate(this.getTrustedH5PFileCacheKey(url), siteId);
  }

  /**
   * Works because each key begins with the same prefix, "CoreH5P:trustedH5PFile:", followed by the
   * address.
   */
  async invalidateAllGetTrustedH5PFile(siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getTrustedH5PFilePrefixCacheKey(), siteId);
  }

  async isOfflineDisabled(siteId?: string): Promise<boolean> {
    return this.isOfflineDisabledInSite(await CoreSites.getSite(siteId));
  }

  isOfflineDisabledInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return isH5POfflineDisabled(site);
  }

  treatH5PUrl(url: string, siteUrl: string): string {
    // Without `this.`, the name means the imported function, so the method doesn't call itself.
    return treatH5PUrl(url, siteUrl);
  }
}

export const CoreH5P = makeSingletonProxy(CoreH5PProvider);
