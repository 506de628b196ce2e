import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Clipboard, FileOpener, InAppBrowser, QRScanner, SystemBrowser, Translate, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import type { DeviceTab, InAppBrowserEvents, InAppBrowserOptions, InAppBrowserWindow } from '@/device';
import { escapeHTML } from '../text-utils/html';
import { getMimeTypeFromUrl } from './files';

/** What to do with a file on iOS. */
export enum CoreUtilsOpenFileAction {
  OPEN = 'open',
  OPEN_WITH = 'open-with',
}

export interface CoreUtilsOpenFileOptions {
  iOSOpenFileAction?: CoreUtilsOpenFileAction;
  /** Whether the user has gone on with something else before the file had come. Then it is kept, and not opened. */
  abort?: AbortSignal;
  /** Where to show it, see `openTabForFile`. */
  tab?: DeviceTab;
}

export interface CoreUtilsOpenInBrowserOptions {
  /** Whether the user is asked before the app is left. Default: yes. */
  showBrowserWarning?: boolean;
  /** The address before it was made one that logs the user in. */
  originalUrl?: string;
  /** Whether the address may also be one that another app on the device knows. */
  forOtherApp?: boolean;
}

/** Opens addresses and files, in the app and outside, and scans codes. */
export class CoreUtilsBrowsers {
  private inAppBrowser?: InAppBrowserWindow;

  /** Opens an address outside of the app, unless the user prefers to stay. */
  async openInBrowser(url: string, options: CoreUtilsOpenInBrowserOptions = {}): Promise<void> {
    const { showBrowserWarning = true, originalUrl = url, forOtherApp } = options;
    if (!forOtherApp && !CoreUrlUtils.isFollowable(url)) return;
    const isPage = !/^(?:mailto|tel|sms):/i.test(url); // else the user's own program opens, where nothing is sent without asking
    if (showBrowserWarning && isPage && !await this.confirmLeaving(originalUrl)) return;
    await SystemBrowser.open(url);
  }

  /** Opens a page over the app. Its events are told on the event bus. */
  openInApp(url: string, options?: InAppBrowserOptions & CoreUtilsOpenInBrowserOptions): InAppBrowserWindow {
    if (!CoreUrlUtils.isFollowable(url)) throw new CoreError('Such an address cannot be opened.');
    const browser = InAppBrowser.open(url, '_blank', options);
    if (browser !== this.inAppBrowser) { // an open one goes on with the new address
      this.inAppBrowser = browser;
      this.announceEvents(browser);
    }
    return browser;
  }

  closeInAppBrowser(): void {
    this.inAppBrowser?.close();
  }

  getInAppBrowserInstance(): InAppBrowserWindow | undefined {
    return this.inAppBrowser;
  }

  isInAppBrowserOpen(): boolean {
    return !!this.inAppBrowser;
  }

  /**
   * Opens the tab for a file that is yet to come, if it will be shown in one. Call this within the tap, with no question to
   * the user left, and close the tab in the end: it stays if it shows something.
   */
  openTabForFile(mimetype?: string, options?: CoreUtilsOpenFileOptions): DeviceTab | undefined {
    return this.shouldOpenWithDialog(options) ? undefined : FileOpener.openTab(mimetype);
  }

  /** Opens a file of the device in a viewer. Rejects with an error for the user. */
  async openFile(path: string, options: CoreUtilsOpenFileOptions = {}): Promise<void> {
    if (options.abort?.aborted) throw new CoreCanceledError();
    const extension = CoreMimetypeUtils.getFileExtension(path);
    if (!extension) throw new CoreError(Translate.instant('core.erroropenfilenoextension'));

    const url = /^[a-z][a-z\d+.-]*:/i.test(path) ? path : (await CoreFile.getFile(path)).toURL();
    await this.openInViewer(url, CoreMimetypeUtils.getMimeType(extension), options);
  }

  /** Opens a file without downloading it. Rejects when that is impossible. */
  async openOnlineFile(url: string, { abort, tab }: CoreUtilsOpenFileOptions = {}): Promise<void> {
    const type = await getMimeTypeFromUrl(url).catch(() => undefined); // the viewer may know better
    if (abort?.aborted) throw new CoreCanceledError();
    await this.openInViewer(url, type, { tab });
  }

  /** Whether opening a file lets the user choose an app. */
  shouldOpenWithDialog({ iOSOpenFileAction }: CoreUtilsOpenFileOptions = {}): boolean {
    return CorePlatform.isIOS() && iOSOpenFileAction === CoreUtilsOpenFileAction.OPEN_WITH;
  }

  /** Copies a text, and tells the user. */
  async copyToClipboard(text: string): Promise<void> {
    try {
      await Clipboard.copy(text);
      void CoreDomUtils.showToast('core.copiedtoclipboard', true);
    } catch (error) {
      CoreLogger.getInstance('CoreUtilsProvider').error('Error copying a text', error);
      void CoreDomUtils.showErrorModal('core.errorcopying', true);
    }
  }

  canScanQR(): boolean {
    return QRScanner.canScan();
  }

  /** The text of a code, or nothing when the user gives up or has been told why the camera can't be used. */
  async scanQR(): Promise<string | undefined> {
    try {
      return await QRScanner.scan();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return undefined;
    }
  }

  private async confirmLeaving(url: string): Promise<boolean> {
    const message = Translate.instant('core.warnopeninbrowser', { url: escapeHTML(CoreUrlUtils.unfixPluginfileURL(url)) });
    try {
      await CoreDomUtils.showConfirm(message, Translate.instant('core.leaveapp'), Translate.instant('core.openinbrowser'));
      return true;
    } catch {
      return false; // the user stays
    }
  }

  private announceEvents(browser: InAppBrowserWindow): void {
    const announce = <Name extends keyof InAppBrowserEvents>(name: Name, tell: (event: InAppBrowserEvents[Name]) => void): void => {
      browser.on(name).subscribe((event) => Zone.run(() => tell(event)));
    };
    announce('loadstart', (event) => CoreEvents.trigger(CoreEvents.IAB_LOAD_START, event));
    announce('loadstop', (event) => CoreEvents.trigger(CoreEvents.IAB_LOAD_STOP, event));
    announce('message', ({ data }) => CoreEvents.trigger(CoreEvents.IAB_MESSAGE, data as Record<string, unknown>));
    announce('exit', () => {
      this.inAppBrowser = undefined;
      CoreEvents.trigger(CoreEvents.IAB_EXIT);
    });
  }

  private async openInViewer(url: string, mimetype?: string, options?: CoreUtilsOpenFileOptions): Promise<void> {
    try {
      await (this.shouldOpenWithDialog(options) ? FileOpener.openWith(url, mimetype) : FileOpener.open(url, mimetype, options?.tab));
    } catch (error) {
      CoreLogger.getInstance('CoreUtilsProvider').error(`Error opening ${CoreUrlUtils.unfixPluginfileURL(url)}`, error);
      throw new CoreError(Translate.instant('core.erroropenfilenoapp'));
    }
  }
}
