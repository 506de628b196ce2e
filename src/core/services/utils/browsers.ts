import { Injectable } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreBrowserSessions } from '@/core/services/sites/browser-sessions';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { withoutSecrets } from '@/core/services/url-utils/secrets';
import { Clipboard, FileOpener, InAppBrowser, QRScanner, SystemBrowser, Translate, Zone } from '@/core/singletons';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import {
  canSeparateSession,
  type DeviceTab,
  type InAppBrowserEvents,
  type InAppBrowserOptions,
  type InAppBrowserWindow,
} from '@/device';
import { escapeHTML } from '../text-utils/html';
import { getMimeTypeFromUrl } from './files';

/** How iOS opens a file. */
export enum CoreUtilsOpenFileAction {
  OPEN = 'open',
  OPEN_WITH = 'open-with',
}

export interface CoreUtilsOpenFileOptions {
  iOSOpenFileAction?: CoreUtilsOpenFileAction;
  /** Aborted when the user doesn't want to wait for the file any more. Then it is stored, but not opened. */
  abort?: AbortSignal;
  /** The tab for the file: see `openTabForFile`. */
  tab?: DeviceTab;
}

export interface CoreUtilsOpenInBrowserOptions {
  /** Whether to ask the user before the app is left; true by default. */
  showBrowserWarning?: boolean;
  /** The address without what logs the user in. */
  originalUrl?: string;
  /** Whether the address may also belong to another app on the device. */
  forOtherApp?: boolean;
}

/** Opens addresses and files in the app, the browser or other apps, and scans QR codes. */
@Injectable({ providedIn: 'root' })
export class CoreUtilsBrowsers {
  private inAppBrowser?: InAppBrowserWindow;

  /** Opens an address outside of the app, after asking the user. */
  async openInBrowser(url: string, options: CoreUtilsOpenInBrowserOptions = {}): Promise<void> {
    const { showBrowserWarning = true, originalUrl = url, forOtherApp } = options;
    if (!forOtherApp && !CoreUrlUtils.isFollowable(url)) return;
    // all others open at once, as some browsers only allow that within the tap
    if (hasKey(url)) url = await withoutKey(url);
    // for other addresses, another program opens, which asks before it sends anything
    const isPage = !/^(?:mailto|tel|sms):/i.test(url);
    const questions = [
      showBrowserWarning && isPage && warnOfLeaving(originalUrl),
      CoreBrowserSessions.mayBeOthers(url, 'browser') && warnOfOthersSession(url),
    ].filter((question) => question !== false);
    if (questions.length && !(await this.confirmLeaving(questions.join('<br><br>')))) return;
    CoreBrowserSessions.opened(url, 'browser');
    await SystemBrowser.open(url);
  }

  /** Opens a page in the in-app browser. Its events are triggered as events of the app. */
  openInApp(url: string, options?: InAppBrowserOptions & CoreUtilsOpenInBrowserOptions): InAppBrowserWindow {
    if (!CoreUrlUtils.isFollowable(url)) throw new CoreError('Such an address cannot be opened.');
    // A page must not find the session of whoever has used the app before. Before the login, that could be anybody.
    const isOthers = CoreBrowserSessions.mayBeOthers(url, 'frame');
    const needsOwn = isOthers || !CoreCurrentSite.get() || options?.clearsessioncache === 'yes';
    const isSeparate = needsOwn && canSeparateSession();
    if (!isOthers && !isSeparate) CoreBrowserSessions.opened(url, 'frame');
    const browser = InAppBrowser.open(url, '_blank', {
      openOutside: (address) => this.openInBrowser(address, { showBrowserWarning: false }),
      ...options,
      clearsessioncache: isSeparate ? 'yes' : 'no',
      onlyOutside: isOthers && !isSeparate,
    });
    // when the browser is open already, it only gets the new address
    if (browser !== this.inAppBrowser) {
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
   * If a file will be shown in a tab, opens that tab before the file is loaded. Browsers only allow that during a tap,
   * so nothing may be asked before. Close the tab at the end: if it shows something, it stays open.
   */
  openTabForFile(mimetype?: string, options?: CoreUtilsOpenFileOptions): DeviceTab | undefined {
    return this.shouldOpenWithDialog(options) ? undefined : FileOpener.openTab(mimetype);
  }

  /** Opens a file of the device. Rejects with an error for the user. */
  async openFile(path: string, options: CoreUtilsOpenFileOptions = {}): Promise<void> {
    if (options.abort?.aborted) throw new CoreCanceledError();
    const extension = CoreMimetypeUtils.getFileExtension(path);
    if (!extension) throw new CoreError(Translate.instant('core.erroropenfilenoextension'));

    const url = /^[a-z][a-z\d+.-]*:/i.test(path) ? path : (await CoreFile.getFile(path)).toURL();
    await this.openInViewer(url, CoreMimetypeUtils.getMimeType(extension), options);
  }

  /** Opens a file without downloading it. Rejects when that isn't possible. */
  async openOnlineFile(url: string, { abort, tab }: CoreUtilsOpenFileOptions = {}): Promise<void> {
    // if this fails, the viewer may find out the type itself
    const type = await getMimeTypeFromUrl(url).catch(() => undefined);
    if (abort?.aborted) throw new CoreCanceledError();
    // only now, as the question for the type would have used the login up
    const address = await withoutKey(url);
    if (abort?.aborted) throw new CoreCanceledError();
    if (address !== url) CoreBrowserSessions.opened(address, 'browser');
    await this.openInViewer(address, type, { tab });
  }

  /** Whether the user can choose an app when a file opens. */
  shouldOpenWithDialog({ iOSOpenFileAction }: CoreUtilsOpenFileOptions = {}): boolean {
    return CorePlatform.isIOS() && iOSOpenFileAction === CoreUtilsOpenFileAction.OPEN_WITH;
  }

  /** Copies a text, and tells the user. */
  async copyToClipboard(text: string): Promise<void> {
    try {
      await Clipboard.copy(withoutSecrets(text));
      void CoreDomUtils.showToast('core.copiedtoclipboard', true);
    } catch (error) {
      CoreLogger.getInstance('CoreUtilsProvider').error('Error copying a text', error);
      void CoreDomUtils.showErrorModal('core.errorcopying', true);
    }
  }

  canScanQR(): boolean {
    return QRScanner.canScan();
  }

  /** Scans a QR code. Answers nothing when the user cancels, or was told why the camera can't be used. */
  async scanQR(): Promise<string | undefined> {
    try {
      return await QRScanner.scan();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return undefined;
    }
  }

  private async confirmLeaving(message: string): Promise<boolean> {
    try {
      await CoreDomUtils.showConfirm(
        message,
        Translate.instant('core.leaveapp'),
        Translate.instant('core.openinbrowser'),
      );
      return true;
    } catch {
      // the user doesn't want to leave the app
      return false;
    }
  }

  private announceEvents(browser: InAppBrowserWindow): void {
    const announce = <Name extends keyof InAppBrowserEvents>(
      name: Name,
      tell: (event: InAppBrowserEvents[Name]) => void,
    ): void => {
      browser.on(name).subscribe((event) => Zone.run(() => tell(event)));
    };
    announce('loadstart', (event) => CoreEvents.trigger(CoreEvents.IAB_LOAD_START, event));
    announce('loadstop', (event) => CoreEvents.trigger(CoreEvents.IAB_LOAD_STOP, event));
    announce('message', ({ data }) => CoreEvents.trigger(CoreEvents.IAB_MESSAGE, data as Record<string, unknown>));
    announce('exit', (event) => {
      this.inAppBrowser = undefined;
      CoreEvents.trigger(CoreEvents.IAB_EXIT, event);
    });
  }

  private async openInViewer(url: string, mimetype?: string, options?: CoreUtilsOpenFileOptions): Promise<void> {
    try {
      await (this.shouldOpenWithDialog(options)
        ? FileOpener.openWith(url, mimetype)
        : FileOpener.open(url, mimetype, options?.tab));
    } catch (error) {
      CoreLogger.getInstance('CoreUtilsProvider').error(`Error opening ${CoreUrlUtils.unfixPluginfileURL(url)}`, error);
      throw new CoreError(Translate.instant('core.erroropenfilenoapp'));
    }
  }
}

const hasKey = (url: string): boolean => CoreUrlUtils.unfixPluginfileURL(url) !== url;

/**
 * The address with which a file opens outside of the app. Browsers show it and keep it in their history, so it has the
 * key to the user's files only if the site doesn't log him in there.
 */
async function withoutKey(url: string): Promise<string> {
  if (!hasKey(url)) return url;
  const plainUrl = CoreUrlUtils.unfixPluginfileURL(url);
  const loginUrl = (await CoreCurrentSite.get()?.getAutoLoginUrl(plainUrl, false)) ?? plainUrl;
  return loginUrl === plainUrl ? url : loginUrl;
}

function warnOfOthersSession(url: string): string {
  return Translate.instant('core.otherssession', { site: escapeHTML(new URL(url).host) });
}

function warnOfLeaving(url: string): string {
  return Translate.instant('core.warnopeninbrowser', { url: escapeHTML(CoreUrlUtils.unfixPluginfileURL(url)) });
}
