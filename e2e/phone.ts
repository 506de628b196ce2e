import { type Browser, type BrowserContext, devices, type Page } from '@playwright/test';
import { type DemoServer, startServer } from '../demo-site/server';

/** What the app keeps in the browser, apart from its own files. Those are in the cache of its service worker. */
const DATA = 'file_systems,indexeddb,local_storage';

/**
 * The phone of one worker. Its tests use it one after the other, each without the data of the one before. Only the app
 * stays, as storing its files takes the browser longer than a whole story.
 */
export class Phone {
  private context?: BrowserContext;
  /** A page that stays open and empty, as opening one for each reset would take the browser longer than the reset. */
  private page?: Page;

  private constructor(private readonly app: DemoServer) {}

  static async create(folder: string): Promise<Phone> {
    return new Phone(await startServer({ app: folder }));
  }

  /** Address of the app. It stays the same, as browsers tie all data to it. */
  get url(): string {
    return this.app.url;
  }

  async turnOn(browser: Browser): Promise<BrowserContext> {
    this.context ??= await browser.newContext(devices['Pixel 7']);
    this.page ??= await this.context.newPage();
    return this.context;
  }

  /** Ends the app, and deletes its data. */
  async reset(): Promise<void> {
    const [context, ownPage] = [this.context!, this.page!];
    await Promise.all(context.pages().map((page) => page !== ownPage && page.close()));
    await context.setOffline(false);
    await context.clearPermissions();
    await context.clearCookies();
    const browser = await context.newCDPSession(ownPage);
    await browser.send('Network.clearBrowserCache');
    await browser.send('Storage.clearDataForOrigin', { origin: this.url, storageTypes: DATA });
    await browser.detach();
  }

  throwAway(): void {
    this.app.server.close();
    this.app.server.closeAllConnections();
  }
}
