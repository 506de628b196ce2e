import { Injectable } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreConstants } from '@/core/constants';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreFile } from '@/core/services/file';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';

/** New names of zoom levels. */
const RENAMED_ZOOM_LEVELS: Record<string, string> = { low: 'none', normal: 'medium' };

/** Converts the data that an earlier version has stored. Done once after each update of the app. */
@Injectable({ providedIn: 'root' })
export class CoreUpdateManagerProvider {
  /** Configuration key: the last version whose changes were applied. */
  static readonly VERSION_APPLIED = 'version_applied';
  static readonly PREVIOUS_APP_FOLDER = 'previous_app_folder';

  private readonly logger = CoreLogger.getInstance('CoreUpdateManagerProvider');
  private readonly done = new CorePromisedValue<void>();

  /** Resolved when `initialize` has ended, even after an error. */
  get donePromise(): Promise<void> {
    return this.done;
  }

  /** Applies the changes. Never rejects: those that have failed are tried again at the next start. */
  async initialize(): Promise<void> {
    const version = CoreConstants.CONFIG.versioncode;
    let applied = 0;
    try {
      const [stored, folder, previousFolder] = await Promise.all([
        CoreConfig.get<number>(CoreUpdateManagerProvider.VERSION_APPLIED, 0),
        this.currentFolder(),
        CoreConfig.get<string>(CoreUpdateManagerProvider.PREVIOUS_APP_FOLDER, ''),
      ]);
      applied = stored;
      const updatesTo = (code: number): boolean => version >= code && applied < code && applied > 0;

      const migrations: Promise<void>[] = [];
      if (version > applied) migrations.push(this.checkCurrentSiteAllowed());
      const hasMoved = applied > 0 && !!folder && folder !== previousFolder;
      if (updatesTo(3950) || hasMoved) migrations.push(this.deleteH5PPages());
      if (updatesTo(41000)) migrations.push(this.renameZoomLevel());
      if (updatesTo(43000)) migrations.push(CoreSites.moveTokensToSecureStorage());
      await Promise.all(migrations);

      await Promise.all([
        CoreConfig.set(CoreUpdateManagerProvider.VERSION_APPLIED, version),
        folder && CoreConfig.set(CoreUpdateManagerProvider.PREVIOUS_APP_FOLDER, folder),
      ]);
    } catch (error) {
      this.logger.error(`Error applying update from ${applied} to ${version}`, error);
    } finally {
      this.done.resolve();
    }
  }

  private async currentFolder(): Promise<string> {
    if (!CorePlatform.isMobile()) return '';
    try {
      return await CoreFile.getBasePath();
    } catch {
      // the folder isn't known, so changes that need it aren't applied
      return '';
    }
  }

  /** Leaves the current site if the app's configuration doesn't allow it any more. */
  private async checkCurrentSiteAllowed(): Promise<void> {
    if (!(await CoreLoginHelper.getAvailableSites()).length) return;

    const siteId = await CoreSites.getStoredCurrentSiteId().catch(() => undefined);
    const site = siteId ? await CoreSites.getSite(siteId).catch(() => undefined) : undefined;
    if (!site || (await CoreLoginHelper.isSiteUrlAllowed(site.getURL(), false))) return;

    await CoreSites.removeStoredCurrentSite();
    CoreApp.storeRedirect(CoreConstants.NO_SITE_ID, {
      redirectPath: '/login/sites',
      redirectOptions: { params: { openAddSite: true } },
    });
  }

  /**
   * Deletes the stored pages of H5P content, as they contain the old address of the app. Each is created again when its
   * content is played.
   */
  private async deleteH5PPages(): Promise<void> {
    const { CoreH5P } = await import('@/core/features/h5p/services/h5p');
    await CoreH5P.h5pPlayer.deleteAllContentIndexes();
  }

  private async renameZoomLevel(): Promise<void> {
    const level = await CoreConfig.get<string>(CoreConstants.SETTINGS_ZOOM_LEVEL, 'none');
    if (level in RENAMED_ZOOM_LEVELS)
      await CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, RENAMED_ZOOM_LEVELS[level]);
  }
}

export const CoreUpdateManager = makeSingletonProxy(CoreUpdateManagerProvider);
