import { CACHE, SETTINGS, START_PAGE } from './app-files';
import { withoutVary } from './app-version';

interface Route {
  condition: { urlPattern: { pathname: string; search: string }; requestMode?: RequestMode };
  source: { cacheName: string };
}

interface InstallEvent extends ExtendableEvent {
  /** Chromium has this since version 123. */
  addRoutes?(routes: Route[]): Promise<void>;
}

/**
 * Has the browser itself answer with the stored files that a start needs. A service worker may end with another tab, or
 * when a phone is short of memory. Chromium then loses what it was just answering, and the page would stay white. Other
 * browsers don't lose it, and have no routes.
 *
 * What is missing in the cache comes from the server, and nobody tells the page when it is outdated. So the scripts that
 * are loaded later are left to `answerForApp`.
 */
export async function routeStart(event: InstallEvent): Promise<void> {
  if (!event.addRoutes) return;
  await makeFindable();
  const toRoute = (pathname: string, requestMode?: RequestMode): Route => ({
    condition: { urlPattern: { pathname, search: '' }, requestMode },
    source: { cacheName: CACHE },
  });
  await event.addRoutes([
    toRoute(START_PAGE, 'navigate'),
    ...['/main-*.js', '/worker-*.js', '/styles-*.css', SETTINGS].map((path) => toRoute(path)),
  ]);
}

/** Earlier versions have stored files as they came, see `withoutVary`. */
async function makeFindable(): Promise<void> {
  const cache = await caches.open(CACHE);
  const page = await cache.match(START_PAGE);
  if (!page || withoutVary(page) === page) return;
  for (const request of await cache.keys()) {
    const file = (await cache.match(request))!;
    const findable = withoutVary(file);
    if (findable !== file) await cache.put(request, findable);
  }
}
