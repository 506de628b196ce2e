import { HTTP_INTERCEPTORS, provideHttpClient, withFetch, withInterceptorsFromDi } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { onTestFinished } from 'vitest';
import { asPhp } from '../../demo-site/http/as-php';
import { DemoSite } from '../../demo-site/site';
import { CORE_SITE_SCHEMAS, type CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreSite } from '@/core/classes/site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { WS_CACHE_TABLE_NAME } from '@/core/services/sites/schema';
import { CoreInterceptor } from '@/core/services/ws/interceptor';
import { SYNC_POST } from '@/core/services/ws/sync-post';
import { CORE_SCHEMAS } from '@/core/site-schemas';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { type ConnectionType, FILE_STORE, KESTRO_APP, NETWORK, SQL_ENGINE } from '@/device';
import { memoryFileStore } from '@/device/files/file-store';
import { memorySecureStorage } from '@/device/kestro-app/memory-secure-storage';
import { fromFormFields } from '@/protocol';
import { useDatabases } from './databases';
import { configureTestApp, endTestApp } from './test-app';

export interface DemoSiteOptions {
  /** The tables of the feature under test. */
  schemas?: CoreSiteSchema[];
}

/**
 * Gives the test a site of its own, with databases and files in memory. Requests go through the code of the real app
 * and only end in this site instead of the network. The switches of the site make requests fail, and `received` has the
 * calls that have arrived.
 */
export async function useDemoSite({ schemas = [] }: DemoSiteOptions = {}): Promise<DemoSite> {
  const site = new DemoSite();
  const { wsrequestqueuedelay } = CoreConstants.CONFIG;
  // otherwise, each call would wait for others to be sent together with it
  CoreConstants.CONFIG.wsrequestqueuedelay = 1;
  onTestFinished(() => {
    CoreConstants.CONFIG.wsrequestqueuedelay = wsrequestqueuedelay;
  });
  const engine = await useDatabases();
  const files = memoryFileStore();
  const secureStorage = memorySecureStorage();
  playConnection('wifi');
  catchRequests(site);
  const startApp = (): void => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(withFetch(), withInterceptorsFromDi()),
        { provide: HTTP_INTERCEPTORS, useClass: CoreInterceptor, multi: true },
        { provide: CORE_SITE_SCHEMAS, useValue: [...CORE_SCHEMAS, ...schemas], multi: true },
      ],
    });
    TestBed.overrideProvider(SQL_ENGINE, { useValue: engine });
    TestBed.overrideProvider(NETWORK, { useValue: connection });
    TestBed.overrideProvider(FILE_STORE, { useValue: files });
    TestBed.overrideProvider(KESTRO_APP, { useValue: { secureStorage } });
    TestBed.overrideProvider(SYNC_POST, {
      useValue: (url: string, fields: string) => {
        if (site.offline) throw new Error('No answer');
        return asPhp(site.call(url.slice(url.lastIndexOf('/') + 1), fromFormFields(new URLSearchParams(fields))));
      },
    });
  };
  startApp();
  startAgain = startApp;

  return site;
}

let startAgain: (() => void) | undefined;

/**
 * Ends the app and starts it again, with what the device has stored and the account that was open. What was going on
 * must hang, as the old code would go on in the new app.
 */
export async function restartApp(): Promise<CoreSite> {
  endTestApp();
  CoreEvents.reset();
  await configureTestApp();
  startAgain?.();
  await initializeDatabases();
  await CoreSites.restoreSession();
  return CoreSites.getRequiredCurrentSite();
}

/**
 * The same as `useDemoSite`, with a user logged in: "student", "teacher" or another one from `demo-site/data/users.ts`.
 */
export async function useLoggedInSite(
  username = 'student',
  options?: DemoSiteOptions,
): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  const demoSite = await useDemoSite(options);
  await initializeDatabases();

  return { demoSite, site: await logIn(demoSite, username) };
}

/** Adds an account and makes it the current one. Clears the list of calls that the site has received for this. */
export async function logIn(demoSite: DemoSite, username: string): Promise<CoreSite> {
  const { token, privatetoken } = demoSite.accounts.createTokens(username);
  await CoreSites.newSite(demoSite.url, token, privatetoken);
  demoSite.received.length = 0;

  return CoreSites.getRequiredCurrentSite();
}

/**
 * Makes the stored answers of a site a day older. They are outdated then, but can still be used without a connection.
 */
export async function ageAnswers(site: CoreSite): Promise<void> {
  const day = CoreConstants.SECONDS_DAY * 1000;
  await site
    .getDb()
    .execute(
      `UPDATE ${WS_CACHE_TABLE_NAME} SET expirationTime = expirationTime - ${day} WHERE expirationTime > ${day}`,
    );
}

/**
 * Keeps back every answer of the site until `release` is called, for tests in which something happens before it comes.
 * `asked` ends when the first request has arrived.
 */
export function holdAnswers(site: DemoSite): { asked: Promise<void>; release: () => void } {
  const asked = new CorePromisedValue<void>();
  const released = new CorePromisedValue<void>();
  const answer = site.fetch.bind(site);
  site.fetch = async (request) => {
    asked.resolve();
    await released;
    return answer(request);
  };
  return { asked, release: () => released.resolve() };
}

let connection: { type: ConnectionType; isOnline: boolean; changes: Subject<void> } | undefined;

/** Changes the type of connection: "none" means offline, and "cellular" mobile data. */
export function playConnection(type: ConnectionType): void {
  if (!connection) {
    connection = { type, isOnline: true, changes: new Subject() };
    TestBed.overrideProvider(NETWORK, { useValue: connection });
    onTestFinished(() => {
      connection = undefined;
    });
  }
  Object.assign(connection, { type, isOnline: type !== 'none' });
  connection.changes.next();
}

/** Sends all requests for the site to the demo site instead. */
function catchRequests(site: DemoSite): void {
  const realFetch = window.fetch;
  window.fetch = async (input, init) => {
    const request = new Request(input, init);
    if (!request.url.startsWith(site.url)) {
      // other addresses fail at once, as looking up a host that doesn't exist can take many seconds
      if (/^https?:/.test(request.url) && !request.url.startsWith(location.origin))
        throw new TypeError(`Nobody answers at ${request.url}`);
      return realFetch(input, init);
    }

    const response = await site.fetch(request);
    const target = response.headers.get('Location');
    if (!target) return response;
    if (request.redirect === 'manual') return Object.defineProperty(response, 'type', { value: 'opaqueredirect' });
    return Object.defineProperty(await fetch(target), 'redirected', { value: true });
  };
  onTestFinished(() => {
    window.fetch = realFetch;
  });
}
