import { Injectable } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreQueueRunner } from '@/core/classes/queue-runner';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreFileUploaderHandlerResult } from '@/core/features/fileuploader/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ApplicationInit, makeSingletonProxy, Translate, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CORE_SHAREDFILES_CHOOSE_SITE_PATH } from '../constants';
import { CoreSharedFiles } from './sharedfiles';

/** When another app opens this one with a file, the file may only be there after this time. In milliseconds. */
const DELIVERY_TIME = 200;
/** The shortest time between two searches for new files, in milliseconds. */
const SEARCH_INTERVAL = 1000;

/** Moves files from other apps to the account that the user chooses, and offers them for uploads. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesHelperProvider {
  private readonly logger = CoreLogger.getInstance('CoreSharedFilesHelperProvider');
  /**
   * Only one search runs at a time. It ends when the user has answered: otherwise, the next search would take the same
   * file for one that the user doesn't want.
   */
  private readonly searches = new CoreQueueRunner(1);
  private lastSearch = 0;
  /** Addresses of the files for which the user has chosen an account, or wants none. */
  private readonly answered = new Set<string>();

  /** Searches for new files each time that another app may have shared some. */
  initialize(): void {
    if (!CorePlatform.isIOS()) return;

    const search = (url?: string): void => {
      this.lastSearch = Date.now();
      void CoreUtils.ignoreErrors(this.searchIOSNewSharedFiles(url)); // the error was shown to the user
    };
    search();
    CorePlatform.resume.subscribe(
      () =>
        void Zone.run(async () => {
          await CoreUtils.wait(DELIVERY_TIME);
          if (Date.now() - this.lastSearch >= SEARCH_INTERVAL) search();
        }),
    );
    CoreEvents.on(CoreEvents.APP_LAUNCHED_URL, ({ url }) => {
      if (url.startsWith('file://')) search(url);
    });
  }

  /** @param url Address of the file. By default, the next file in the device's inbox. */
  async searchIOSNewSharedFiles(url?: string): Promise<void> {
    await this.searches.run(url ?? '', () => this.search(url));
  }

  /** When there is a file with the same name, asks whether to replace it or to rename the new one. */
  async askRenameReplace(originalName: string, newName: string): Promise<string> {
    const alert = await CoreDomUtils.showAlertWithOptions({
      header: translate('core.sharedfiles.sharedfiles'),
      message: Translate.instant('core.sharedfiles.chooseactionrepeatedfile', {
        $a: CoreTextUtils.escapeHTML(newName),
      }),
      buttons: [
        { text: translate('core.sharedfiles.rename'), role: 'rename' },
        { text: translate('core.sharedfiles.replace'), role: 'replace' },
      ],
    });
    const { role } = await alert.onDidDismiss();
    if (role === 'rename') return newName;
    if (role === 'replace') return originalName;
    throw new CoreCanceledError();
  }

  /** @param isInbox Whether the file is in the device's inbox. */
  async goToChooseSite(filePath: string, isInbox?: boolean): Promise<void> {
    const path = `/${CORE_SHAREDFILES_CHOOSE_SITE_PATH}`;
    const params = { filePath, isInbox: !!isInbox };
    await (CoreSites.isLoggedIn()
      ? CoreNavigator.navigateToSitePath(path, { params })
      : CoreNavigator.navigate(path, { params }));
  }

  isChoosingSite(): boolean {
    return CoreNavigator.getCurrentPath().endsWith(`/${CORE_SHAREDFILES_CHOOSE_SITE_PATH}`);
  }

  /** Lets the user choose a shared file for an upload. */
  async pickSharedFile(mimetypes?: string[]): Promise<CoreFileUploaderHandlerResult> {
    const { CoreSharedFilesListModalComponent } = await import('../components/components.module');
    const file = await CoreDomUtils.openModal<FileEntry>({
      component: CoreSharedFilesListModalComponent,
      cssClass: 'core-modal-fullscreen',
      componentProps: { mimetypes, pick: true },
    });
    if (!file) throw new CoreCanceledError();

    const problem = CoreFileUploader.isInvalidMimetype(mimetypes, file.fullPath);
    if (problem) throw new CoreError(problem);
    return { path: file.fullPath, treated: false };
  }

  /** Marks a received file as one that the user doesn't want, so that the next search deletes it. */
  async declineSharedFile(entry: FileEntry, isInbox?: boolean): Promise<void> {
    this.answered.add(entry.toURL());
    // The file was moved or deleted already. The mark must not be set, as another file may come with the same name.
    if (!isInbox || !(await CoreUtils.promiseWorks(CoreFile.getExternalFile(entry.toURL())))) return;
    await CoreSharedFiles.markAsTreated(CoreSharedFiles.getFileId(entry));
  }

  async removeSharedFile(entry: FileEntry, isInbox?: boolean): Promise<void> {
    await (isInbox ? CoreSharedFiles.deleteInboxFile(entry) : CoreFile.removeFileByFileEntry(entry));
  }

  /**
   * Moves a received file to an account. Rejects when the user cancels. If the file can't be moved, it stays where it
   * is.
   */
  async storeSharedFileInSite(
    entry: FileEntry,
    siteId = CoreSites.getCurrentSiteId(),
    isInbox?: boolean,
  ): Promise<void> {
    this.answered.add(entry.toURL());
    try {
      await this.moveToSite(entry, siteId, isInbox);
    } catch (error) {
      this.answered.delete(entry.toURL());
      throw error;
    }
  }

  /** Whether the user has already said what becomes of a file. */
  isAnswered(url: string): boolean {
    return this.answered.has(url);
  }

  private async moveToSite(entry: FileEntry, siteId: string, isInbox?: boolean): Promise<void> {
    const freeName = await CoreFile.getUniqueNameInFolder(
      CoreSharedFiles.getSiteSharedFilesDirPath(siteId),
      entry.name,
    );
    const isTaken = freeName.toLowerCase() !== entry.name.toLowerCase();
    const name = isTaken ? await this.askRenameReplace(entry.name, freeName) : freeName;
    try {
      await CoreSharedFiles.storeFileInSite(entry, name, siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error moving file.');
      this.answered.delete(entry.toURL());
      // without the mark, the next search offers the file again
      if (isInbox) await CoreSharedFiles.unmarkAsTreated(CoreSharedFiles.getFileId(entry));
      return;
    }
    // the file was moved already, so only its mark is deleted
    void CoreUtils.ignoreErrors(this.removeSharedFile(entry, isInbox));
    void CoreDomUtils.showAlertTranslated('core.success', 'core.sharedfiles.successstorefile');
  }

  private async search(url?: string): Promise<void> {
    const isInbox = !url;
    let entry: FileEntry | undefined, siteIds: string[];
    try {
      await ApplicationInit.donePromise;
      // another file is waiting for the user's choice, and comes first
      if (this.isChoosingSite()) return;

      entry = await (url ? CoreFile.getExternalFile(url) : CoreSharedFiles.checkIOSNewFiles());
      if (!entry) return;
      this.answered.delete(entry.toURL()); // another file of that name, or the user is asked again
      // if the app is closed now, the next start asks again
      if (isInbox) await CoreSharedFiles.unmarkAsTreated(CoreSharedFiles.getFileId(entry));
      siteIds = await CoreSites.getSitesIds();
      if (siteIds.length > 1) {
        // The page may have opened again by itself when the user came back to the app. The user may even have answered
        // there already.
        if ((await this.isUnanswered(entry, isInbox)) && !this.isChoosingSite())
          await this.goToChooseSite(entry.toURL(), isInbox);
        return;
      }
    } catch (error) {
      if (error) this.logger.error('Error searching iOS new shared files', error, url);
      return;
    }

    if (siteIds.length) {
      try {
        return await this.storeSharedFileInSite(entry, siteIds[0], isInbox);
      } catch (error) {
        await this.declineSharedFile(entry, isInbox);
        throw error;
      }
    }
    void CoreDomUtils.showErrorModal('core.sharedfiles.errorreceivefilenosites', true);
    await this.removeSharedFile(entry, isInbox);
  }

  /** Whether a received file was neither moved to an account nor declined. */
  private async isUnanswered(entry: FileEntry, isInbox: boolean): Promise<boolean> {
    if (!(await CoreUtils.promiseWorks(CoreFile.getExternalFile(entry.toURL())))) return false;
    const id = CoreSharedFiles.getFileId(entry);
    if (isInbox && (await CoreUtils.promiseWorks(CoreSharedFiles.isFileTreated(id)))) return false;
    // asked last, as the user may answer during the checks
    return !this.isAnswered(entry.toURL());
  }
}

export const CoreSharedFilesHelper = makeSingletonProxy(CoreSharedFilesHelperProvider);

const translate = (key: string): string => Translate.instant(key);
