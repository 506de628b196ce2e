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

/** The device needs a moment to deliver a file when it opens the app, in milliseconds. */
const DELIVERY_TIME = 200;
/** Between two searches, in milliseconds. */
const SEARCH_INTERVAL = 1000;

/** Takes files from other apps to the account that the user chooses, and from there into what is uploaded. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesHelperProvider {
  private readonly logger = CoreLogger.getInstance('CoreSharedFilesHelperProvider');
  /** One search at a time. It lasts until the user has answered: another one would take the file for left over. */
  private readonly searches = new CoreQueueRunner(1);
  private lastSearch = 0;

  /** Looks for files whenever another app may have shared some. */
  initialize(): void {
    if (!CorePlatform.isIOS()) return;

    const search = (url?: string): void => {
      this.lastSearch = Date.now();
      void CoreUtils.ignoreErrors(this.searchIOSNewSharedFiles(url)); // it has told the user
    };
    search();
    CorePlatform.resume.subscribe(() => void Zone.run(async () => {
      await CoreUtils.wait(DELIVERY_TIME);
      if (Date.now() - this.lastSearch >= SEARCH_INTERVAL) search();
    }));
    CoreEvents.on(CoreEvents.APP_LAUNCHED_URL, ({ url }) => {
      if (url.startsWith('file://')) search(url);
    });
  }

  /** @param url Address of the file. Default: the next one in the device's inbox. */
  async searchIOSNewSharedFiles(url?: string): Promise<void> {
    await this.searches.run(url ?? '', () => this.search(url));
  }

  /** Asks what to do about a name that is taken. */
  async askRenameReplace(originalName: string, newName: string): Promise<string> {
    const alert = await CoreDomUtils.showAlertWithOptions({
      header: translate('core.sharedfiles.sharedfiles'),
      message: Translate.instant('core.sharedfiles.chooseactionrepeatedfile', { $a: CoreTextUtils.escapeHTML(newName) }),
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

  /** @param isInbox Whether the file lies in the device's inbox. */
  async goToChooseSite(filePath: string, isInbox?: boolean): Promise<void> {
    const path = `/${CORE_SHAREDFILES_CHOOSE_SITE_PATH}`;
    const params = { filePath, isInbox: !!isInbox };
    await (CoreSites.isLoggedIn() ? CoreNavigator.navigateToSitePath(path, { params }) : CoreNavigator.navigate(path, { params }));
  }

  isChoosingSite(): boolean {
    return CoreNavigator.getCurrentPath().endsWith(`/${CORE_SHAREDFILES_CHOOSE_SITE_PATH}`);
  }

  /** Lets the user choose one of the shared files, for an upload. */
  async pickSharedFile(mimetypes?: string[]): Promise<CoreFileUploaderHandlerResult> {
    const { CoreSharedFilesListModalComponent } = await import('../components/components.module');
    const file = await CoreDomUtils.openModal<FileEntry>({
      component: CoreSharedFilesListModalComponent, cssClass: 'core-modal-fullscreen', componentProps: { mimetypes, pick: true },
    });
    if (!file) throw new CoreCanceledError();

    const problem = CoreFileUploader.isInvalidMimetype(mimetypes, file.fullPath);
    if (problem) throw new CoreError(problem);
    return { path: file.fullPath, treated: false };
  }

  /** Has a received file removed by the next search: the user was asked, and doesn't want it. */
  async declineSharedFile(entry: FileEntry, isInbox?: boolean): Promise<void> {
    if (!isInbox || !await CoreUtils.promiseWorks(CoreFile.getExternalFile(entry.toURL()))) return; // the next one of its name is another file
    await CoreSharedFiles.markAsTreated(CoreSharedFiles.getFileId(entry));
  }

  async removeSharedFile(entry: FileEntry, isInbox?: boolean): Promise<void> {
    await (isInbox ? CoreSharedFiles.deleteInboxFile(entry) : CoreFile.removeFileByFileEntry(entry));
  }

  /** Gives a received file to an account. Rejects when the user changes their mind; a file that can't be moved stays where it is. */
  async storeSharedFileInSite(entry: FileEntry, siteId = CoreSites.getCurrentSiteId(), isInbox?: boolean): Promise<void> {
    const freeName = await CoreFile.getUniqueNameInFolder(CoreSharedFiles.getSiteSharedFilesDirPath(siteId), entry.name);
    const isTaken = freeName.toLowerCase() !== entry.name.toLowerCase();
    const name = isTaken ? await this.askRenameReplace(entry.name, freeName) : freeName;
    try {
      await CoreSharedFiles.storeFileInSite(entry, name, siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error moving file.');
      if (isInbox) await CoreSharedFiles.unmarkAsTreated(CoreSharedFiles.getFileId(entry)); // the next search offers it again
      return;
    }
    void CoreUtils.ignoreErrors(this.removeSharedFile(entry, isInbox)); // it was moved; only its mark is left
    void CoreDomUtils.showAlertTranslated('core.success', 'core.sharedfiles.successstorefile');
  }

  private async search(url?: string): Promise<void> {
    const isInbox = !url;
    let entry: FileEntry | undefined, siteIds: string[];
    try {
      await ApplicationInit.donePromise;
      if (this.isChoosingSite()) return; // the file that waits there comes first

      entry = await (url ? CoreFile.getExternalFile(url) : CoreSharedFiles.checkIOSNewFiles());
      if (!entry) return;
      if (isInbox) await CoreSharedFiles.unmarkAsTreated(CoreSharedFiles.getFileId(entry)); // should the app end now, it asks the next time
      siteIds = await CoreSites.getSitesIds();
      if (siteIds.length > 1) {
        if (!this.isChoosingSite()) await this.goToChooseSite(entry.toURL(), isInbox); // the app may have come back to that page meanwhile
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
}

export const CoreSharedFilesHelper = makeSingletonProxy(CoreSharedFilesHelperProvider);

const translate = (key: string): string => Translate.instant(key);
