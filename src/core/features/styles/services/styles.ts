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

/** A digest of what stands in each style element of a site, by the name of its handler; "" before anything was written. */
type SiteStyles = Record<string, string>;

/**
 * Gives the app the look of the site in use. The style sheets of all accounts stay in the page, and only those of the current one are
 * enabled, so that changing accounts needs no loading.
 */
@Injectable({ providedIn: 'root' })
export class CoreStylesService {
  /** Stands for the site that somebody is about to log in to. */
  static readonly TMP_SITE_ID = 'tmpsite';

  private readonly logger = CoreLogger.getInstance('CoreStyles');
  private styleHandlers: CoreStyleHandler[] = [];
  private readonly stylesEls = new Map<string, SiteStyles>();

  /** Follows the accounts from now on, and prepares those that there are: the current one first. */
  async initialize(): Promise<void> {
    this.listenEvents();

    const currentId = await CoreSites.getStoredCurrentSiteId().catch(() => ''); // nobody is logged in
    await this.addSite(currentId);
    if (CoreSites.getCurrentSiteId() === currentId) this.enableSiteStyles(currentId); // it may have been opened meanwhile

    await afterFirstContent();
    await Promise.all((await CoreSites.getSitesIds()).map((siteId) => this.addSite(siteId)));
  }

  registerStyleHandler(handler: CoreStyleHandler): void {
    this.styleHandlers = [...this.styleHandlers, handler].sort((a, b) => a.priority - b.priority);
  }

  /** Prepares the styles of an account, without showing them. */
  async addSite(siteId?: string): Promise<void> {
    if (!siteId || this.stylesEls.has(siteId)) return;

    this.createStyleElements(siteId, true);
    await this.load(siteId, true).catch((error) => this.logger.error('Error loading site after site init', error));
  }

  /** Reads the styles of an account again; by default of the current one. */
  async load(siteId = CoreSites.getCurrentSiteId(), disabled = false): Promise<void> {
    const styles = this.stylesEls.get(siteId);
    if (!siteId || !styles) throw new CoreError(`Cannot load styles, site not found: ${siteId}`);

    this.setSiteState(siteId, disabled);
    await this.writeStyles(siteId);
    if (!disabled) CoreApp.setSystemUIColors();
  }

  /** Shows the styles of a site that has no account yet. */
  async loadTmpStyles(config: CoreSitePublicConfig): Promise<void> {
    this.createStyleElements(CoreStylesService.TMP_SITE_ID, false);
    await this.writeStyles(CoreStylesService.TMP_SITE_ID, config);
    CoreApp.setSystemUIColors();
  }

  unloadTmpStyles(): void {
    this.removeSite(CoreStylesService.TMP_SITE_ID);
  }

  /** Shows the styles of an account, by default of the current one, and no others. */
  enableSiteStyles(siteId = CoreSites.getCurrentSiteId()): void {
    if (!this.stylesEls.has(siteId)) return;
    for (const id of this.stylesEls.keys()) this.setSiteState(id, id !== siteId);
    CoreApp.setSystemUIColors();
  }

  /** Forgets the styles of an account. */
  removeSite(siteId: string): void {
    const styles = this.stylesEls.get(siteId);
    if (!styles) return;

    Object.keys(styles).forEach((name) => getElement(siteId, name)?.remove());
    this.stylesEls.delete(siteId);
    CoreApp.setSystemUIColors();
  }

  /** Gives the app its own look. */
  clear(): void {
    for (const siteId of this.stylesEls.keys()) this.setSiteState(siteId, true);
    CoreApp.setSystemUIColors();
  }

  private listenEvents(): void {
    const log = (message: string) => (error: unknown): void => this.logger.error(message, error);

    const addAndShow = ({ siteId }: { siteId?: string }): void => void this.addSite(siteId).then(() => {
      if (CoreSites.getCurrentSiteId() === siteId) this.showSite(siteId);
    }).catch(log('Error adding styles of a site'));

    CoreEvents.on(CoreEvents.SITE_ADDED, addAndShow);
    CoreEvents.on(CoreEvents.LOGIN, addAndShow); // it may be the first time since the start
    CoreEvents.on(CoreEvents.SITE_UPDATED, ({ siteId }) => {
      if (CoreSites.getCurrentSiteId() === siteId) this.load(siteId).catch(log('Error loading site after site update'));
    });
    CoreEvents.on(CoreEvents.LOGOUT, () => this.clear());
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => this.removeSite(siteId));
    CoreEvents.on(CoreEvents.LOGIN_SITE_CHECKED, ({ config }) => void this.loadTmpStyles(config).catch(log('Error loading tmp styles')));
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

  /** One handler that fails takes nothing away from the others. */
  private async writeStyles(siteId: string, config?: CoreSitePublicConfig): Promise<void> {
    await CoreUtils.allPromises(this.styleHandlers.map((handler) => this.setStyle(siteId, handler, config)));
  }

  private async setStyle(siteId: string, handler: CoreStyleHandler, config?: CoreSitePublicConfig): Promise<void> {
    const styles = this.stylesEls.get(siteId);
    const text = await handler.isEnabled(siteId, config) ? (await handler.getStyle(siteId, config)).trim() : '';
    if (!styles || this.stylesEls.get(siteId) !== styles) return; // the site was removed or replaced meanwhile

    const digest = Md5.hashStr(text);
    const element = getElement(siteId, handler.name);
    if (styles[handler.name] === digest) return;

    styles[handler.name] = element ? digest : '';
    if (!element) return;
    element.textContent = text;
    setState(element, element.media === DISABLED); // a new text is enabled, and the site may have come into use while it was read
  }
}

export const CoreStyles = makeSingletonProxy(CoreStylesService);

function getElementId(siteId: string, handlerName: string): string {
  return `${handlerName}-${siteId}`;
}

function getElement(siteId: string, handlerName: string): HTMLStyleElement | null {
  return document.head.querySelector<HTMLStyleElement>(`style#${CSS.escape(getElementId(siteId, handlerName))}`);
}

/** The attribute goes on to count when the element gets another text; the property does not. */
function setState(element: HTMLStyleElement, disabled: boolean): void {
  if (disabled) element.media = DISABLED;
  else element.removeAttribute('media');
  element.disabled = disabled;
}
