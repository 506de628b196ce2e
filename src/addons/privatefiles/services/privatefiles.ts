import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreQueueRunner } from '@/core/classes/queue-runner';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type {
  AddonPrivateFilesFile,
  AddonPrivateFilesFolder,
  AddonPrivateFilesInfo,
  AddonPrivateFilesRoot,
  AddonPrivateFilesWSFile,
} from '../types';
import * as access from './access';

export type * from '../types';

const CACHE_PREFIX = 'qzaFiles:';

/** The user's own files on the site, and those of the site itself. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesProvider {
  readonly canViewPrivateFiles = access.canViewPrivateFiles;
  readonly canViewSiteFiles = access.canViewSiteFiles;
  readonly canUploadFiles = access.canUploadFiles;
  readonly isPluginEnabled = access.isPluginEnabled;
  private readonly moves = new CoreQueueRunner();

  /** What a folder holds, as the site sorts it. */
  async getFiles(
    folder: AddonPrivateFilesFolder,
    siteId?: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<AddonPrivateFilesFile[]> {
    const site = await CoreSites.getSite(siteId);
    const { files } = await site.read<{ files?: AddonPrivateFilesWSFile[] }>('core_files_get_files', folder, {
      cacheKey: this.getFilesListCacheKey(folder),
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
    return (files ?? []).map((file) => ({
      ...file,
      fileurl: file.url,
      imgPath: file.isdir ? CoreMimetypeUtils.getFolderIcon() : CoreMimetypeUtils.getFileIcon(file.filename),
    }));
  }

  async getPrivateFiles(): Promise<AddonPrivateFilesFile[]> {
    return this.getFiles(this.getPrivateFilesRootParams());
  }

  async getSiteFiles(): Promise<AddonPrivateFilesFile[]> {
    return this.getFiles(this.getSiteFilesRootParams());
  }

  getPrivateFilesRootParams(): AddonPrivateFilesFolder {
    return {
      contextid: -1,
      component: 'user',
      filearea: 'private',
      contextlevel: 'user',
      instanceid: CoreSites.getCurrentSiteUserId(),
      itemid: 0,
      filepath: '',
      filename: '',
    };
  }

  getSiteFilesRootParams(): AddonPrivateFilesFolder {
    return { contextid: 0, component: '', filearea: '', itemid: 0, filepath: '', filename: '' };
  }

  /** How much a user has stored. */
  async getPrivateFilesInfo(userId?: number, siteId?: string): Promise<AddonPrivateFilesInfo> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId ?? site.getUserId();
    return site.read<AddonPrivateFilesInfo>(
      'core_user_get_private_files_info',
      { userid },
      {
        cacheKey: this.getPrivateFilesInfoCacheKey(userid),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      },
    );
  }

  /**
   * Turns uploaded files into private ones. The site answers nothing, and so may something in its place. So this only
   * counts as done when the site has more files than before. The site may have changed their names and sizes, so one
   * upload waits for the other.
   */
  async moveFromDraftToPrivate(draftid: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const root = { ...this.getPrivateFilesRootParams(), instanceid: site.getUserId() };
    const list = async (): Promise<string[] | undefined> => {
      try {
        const files = await this.getFiles(root, siteId, CoreSitesReadingStrategy.ONLY_NETWORK);
        return files.map(({ filename, timemodified }) => `${filename}/${timemodified}`);
      } catch (error) {
        if (CoreUtils.isWebServiceError(error)) return undefined; // the user may not see them
        throw error;
      }
    };
    const move = async (): Promise<void> => {
      const before = await list();
      await site.write('core_user_add_user_private_files', { draftid }, { responseExpected: false });
      if (before && (await list())?.every((file) => before.includes(file))) throw new CoreNetworkError();
    };
    await this.moves.run(site.getId(), move, { allowRepeated: true });
  }

  /** @param folder Default: the root itself. */
  async invalidateDirectory(
    root?: AddonPrivateFilesRoot,
    folder?: AddonPrivateFilesFolder,
    siteId?: string,
  ): Promise<void> {
    if (!root) return;
    const shown = folder ?? (root === 'site' ? this.getSiteFilesRootParams() : this.getPrivateFilesRootParams());
    await invalidate(this.getFilesListCacheKey(shown), siteId);
  }

  /** Of all users. */
  async invalidatePrivateFilesInfo(siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getPrivateFilesInfoCommonCacheKey(), siteId);
  }

  async invalidatePrivateFilesInfoForUser(userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getPrivateFilesInfoCacheKey(userId ?? site.getUserId()));
  }

  getFilesListCacheKey({ component, contextid, filepath }: AddonPrivateFilesFolder): string {
    return `${CACHE_PREFIX}list:${component ? 'my' : 'site'}:${contextid}:${filepath}`;
  }

  getPrivateFilesInfoCacheKey(userId: number): string {
    return `${this.getPrivateFilesInfoCommonCacheKey()}:${userId}`;
  }

  getPrivateFilesInfoCommonCacheKey(): string {
    return `${CACHE_PREFIX}privateInfo`;
  }

  // What a site has switched off. Without a site, the current one is meant.

  async isDisabled(siteId?: string): Promise<boolean> {
    return this.isDisabledInSite(await CoreSites.getSite(siteId));
  }

  isDisabledInSite(site?: CoreSite): boolean {
    return access.isDisabledInSite(access.MENU_FEATURE, site);
  }

  async isPrivateFilesDisabled(siteId?: string): Promise<boolean> {
    return this.isPrivateFilesDisabledInSite(await CoreSites.getSite(siteId));
  }

  isPrivateFilesDisabledInSite(site?: CoreSite): boolean {
    return access.isDisabledInSite(access.PRIVATE_FILES_FEATURE, site);
  }

  async isSiteFilesDisabled(siteId?: string): Promise<boolean> {
    return this.isSiteFilesDisabledInSite(await CoreSites.getSite(siteId));
  }

  isSiteFilesDisabledInSite(site?: CoreSite): boolean {
    return access.isDisabledInSite(access.SITE_FILES_FEATURE, site);
  }

  async isUploadDisabled(siteId?: string): Promise<boolean> {
    return this.isUploadDisabledInSite(await CoreSites.getSite(siteId));
  }

  isUploadDisabledInSite(site?: CoreSite): boolean {
    return access.isDisabledInSite(access.UPLOAD_FEATURE, site);
  }
}

export const AddonPrivateFiles = makeSingletonProxy(AddonPrivateFilesProvider);
