import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreApp } from '@/core/services/app';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreStyleHandler } from '../types';

const DISABLED = 'disabled';

/** A hash of each style sheet of a site, by the name of its handler. Empty before the first one was written. */
type SiteStyles = Record<string, string>;

/**
 * Shows the app in the style of the current site. The style sheets of all accounts are in the page, but only those of
 * the current one are enabled. So nothing has to be loaded when the user changes the account.
 */
@Injectable({ providedIn: 'root' })
export class CoreStylesService {
  /** Takes the place of the id for a site on which the user is about to log in. */
  static readonly TMP_SITE_ID = 'tmpsite';

  private readonly logger = CoreLogger.getInstance('CoreStyles');
  private styleHandlers: CoreStyleHandler[] = [];
  private readonly stylesEls = new Map<string, SiteStyles>();

  /** Prepares the styles of all accounts, with those of the current one first, and follows changes of the accounts. */
  async initialize(): Promise<void> {
    this.listenEvents();

    const currentId = await CoreSites.getStoredCurrentSiteId().catch(() => ''); // fails if nobody is logged in
    await this.addSite(currentId);
    // another account may have been opened meanwhile
    if (CoreSites.getCurrentSiteId() === currentId) this.enableSiteStyles(currentId);

    await afterFirstContent();
    await Promise.all((await CoreSites.getSitesIds()).map((siteId) => this.addSite(siteId)));
  }

  registerStyleHandler(handler: CoreStyleHandler): void {
    this.styleHandlers = [...this.styleHandlers, handler].sort((a, b) => a.priority - b.priority);
  }

  /** Prepares the styles of an account without enabling them. */
  async addSite(siteId?: string): Promise<void> {
    if (!siteId || this.stylesEls.has(siteId)) return;

    this.createStyleElements(siteId, true);
    await this.load(siteId, true).catch((error) => this.logger.error('Error loading site after site init', error));
  }

  /** Reads the styles of an account again. */
  async load(siteId = CoreSites.getCurrentSiteId(), disabled = false): Promise<void> {
    const styles = this.stylesEls.get(siteId);
    if (!siteId || !styles) throw new CoreError(`Cannot load styles, site not found: ${siteId}`);

    this.setSiteState(siteId, disabled);
    await this.writeStyles(siteId);
    if (!disabled) CoreApp.setSystemUIColors();
  }

  /** Enables the styles of a site on which nobody has logged in yet. */
  async loadTmpStyles(config: CoreSitePublicConfig): Promise<void> {
    this.createStyleElements(CoreStylesService.TMP_SITE_ID, false);
    await this.writeStyles(CoreStylesService.TMP_SITE_ID, config);
    CoreApp.setSystemUIColors();
  }

  unloadTmpStyles(): void {
    this.removeSite(CoreStylesService.TMP_SITE_ID);
  }

  /** Enables the styles of an account, and disables all others. */
  enableSiteStyles(siteId = CoreSites.getCurrentSiteId()): void {
    if (!this.stylesEls.has(siteId)) return;
    for (const id of this.stylesEls.keys()) this.setSiteState(id, id !== siteId);
    CoreApp.setSystemUIColors();
  }

  /** Removes the styles of an account. */
  removeSite(siteId: string): void {
    const styles = this.stylesEls.get(siteId);
    if (!styles) return;

    Object.keys(styles).forEach((name) => getElement(siteId, name)?.remove());
    this.stylesEls.delete(siteId);
    CoreApp.setSystemUIColors();
  }

  /** Disables the styles of all sites. */
  clear(): void {
    for (const siteId of this.stylesEls.keys()) this.setSiteState(siteId, true);
    CoreApp.setSystemUIColors();
  }

  private listenEvents(): void {
    const log =
      (message: string) =>
      (error: unknown): void =>
        this.logger.error(message, error);

    const addAndShow = ({ siteId }: { siteId?: string }): void =>
      void this.addSite(siteId)
        .then(() => {
          if (CoreSites.getCurrentSiteId() === siteId) this.showSite(siteId);
        })
        .catch(log('Error adding styles of a site'));

    CoreEvents.on(CoreEvents.SITE_ADDED, addAndShow);
    // the styles of this account may not have been prepared yet
    CoreEvents.on(CoreEvents.LOGIN, addAndShow);
    CoreEvents.on(CoreEvents.SITE_UPDATED, ({ siteId }) => {
      if (CoreSites.getCurrentSiteId() === siteId) this.load(siteId).catch(log('Error loading site after site update'));
    });
    CoreEvents.on(CoreEvents.LOGOUT, () => this.clear());
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => this.removeSite(siteId));
    CoreEvents.on(
      CoreEvents.LOGIN_SITE_CHECKED,
      ({ config }) => void this.loadTmpStyles(config).catch(log('Error loading tmp styles')),
    );
    CoreEvents.on(CoreEvents.LOGIN_SITE_UNCHECKED, ({ loginSuccessful }) => {
      if (!loginSuccessful) this.unloadTmpStyles();
    });
  }

  private showSite(siteId: string): void {
    this.unloadTmpStyles();
    this.enableSiteStyles(siteId);
  }

  private createStyleElements(siteId: string, disabled: boolean): void {
    this.stylesEls.set(siteId, Object.fromEntries(this.styleHandlers.map(({ name }) => [name, ''])));
    for (const { name } of this.styleHandlers) {
      if (getElement(siteId, name)) continue;
      const element = document.createElement('style');
      element.id = getElementId(siteId, name);
      document.head.append(element);
      setState(element, disabled);
    }
  }

  private setSiteState(siteId: string, disabled: boolean): void {
    for (const name of Object.keys(this.stylesEls.get(siteId) ?? {})) {
      const element = getElement(siteId, name);
      if (element) setState(element, disabled);
    }
  }

  /** Writes the styles of all handlers. If one of them fails, the others are still used. */
  private async writeStyles(siteId: string, config?: CoreSitePublicConfig): Promise<void> {
    await CoreUtils.allPromises(this.styleHandlers.map((handler) => this.setStyle(siteId, handler, config)));
  }

  private async setStyle(siteId: string, handler: CoreStyleHandler, config?: CoreSitePublicConfig): Promise<void> {
    const styles = this.stylesEls.get(siteId);
    const text = (await handler.isEnabled(siteId, config)) ? (await handler.getStyle(siteId, config)).trim() : '';
    if (!styles || this.stylesEls.get(siteId) !== styles) return; // the site was removed or added again meanwhile

    const digest = Md5.hashStr(text);
    const element = getElement(siteId, handler.name);
    if (styles[handler.name] === digest) return;

    styles[handler.name] = element ? digest : '';
    if (!element) return;
    element.textContent = text;
    // a new text enables the style sheet, and the site may have become the current one meanwhile
    setState(element, element.media === DISABLED);
  }
}

export const CoreStyles = makeSingletonProxy(CoreStylesService);

function getElementId(siteId: string, handlerName: string): string {
  return `${handlerName}-${siteId}`;
}

function getElement(siteId: string, handlerName: string): HTMLStyleElement | null {
  return document.head.querySelector<HTMLStyleElement>(`style#${CSS.escape(getElementId(siteId, handlerName))}`);
}

/**
 * Enables or disables a style element. The attribute `media` is used as well, as the property `disabled` is lost when
 * the element gets a new text.
 */
function setState(element: HTMLStyleElement, disabled: boolean): void {
  if (disabled) element.media = DISABLED;
  else element.removeAttribute('media');
  element.disabled = disabled;
}
