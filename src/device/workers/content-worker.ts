import { FRAME_PATH, type WantedFile } from '@/device/content-frame/messages';
import { LOCAL_PATH } from '@/device/local-urls/paths';
import { serveFile } from './serve-file';

declare const self: ServiceWorkerGlobalScope;
/**
 * HTML of the frame page. It is part of this script, so that it can be opened without a connection and stored pages
 * can't change it.
 */
declare const FRAME_PAGE: string;
declare const APP_ORIGIN: string;

self.addEventListener('install', () => void self.skipWaiting());
self.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url);
  const isHere = origin === location.origin;
  if (isHere && pathname.startsWith(FRAME_PATH)) event.respondWith(framePage());
  // some pages refer to their files with the address of the app
  else if ((isHere || origin === APP_ORIGIN) && /^\/(?:_local|assets\/lib)\//.test(pathname))
    event.respondWith(answer(event.request, pathname));
});

function framePage(): Response {
  return new Response(FRAME_PAGE, {
    headers: {
      'Content-Type': 'text/html',
      'Content-Security-Policy': `frame-ancestors ${APP_ORIGIN}`,
      'Origin-Agent-Cluster': '?1',
      'Permissions-Policy': 'unload=*',
    },
  });
}

/** Requests the file from the app, through the frame page that shows the package. */
async function answer(request: Request, path: string): Promise<Response> {
  const pages = await self.clients.matchAll({ includeUncontrolled: true });
  const frames = pages
    .map((page) => ({ page, path: new URL(page.url).pathname }))
    .filter((frame) => frame.path.startsWith(FRAME_PATH));
  // a library of the app, which every frame page can provide, and not only the one of the package
  const isLibrary = !path.startsWith(LOCAL_PATH);
  const holders = frames.filter((frame) => {
    const folder = LOCAL_PATH + frame.path.slice(FRAME_PATH.length);
    return isLibrary || path === folder || path.startsWith(`${folder}/`);
  });
  if (!holders.length) return serveFile(undefined, request);

  const wanted: WantedFile = { path, isPage: !isLibrary && request.mode === 'navigate' };
  // If a package is open twice, one of its frame pages may be closing and never answer. So all are asked, and the first
  // answer is used.
  const file = await new Promise<Blob | undefined>((done) =>
    holders.forEach(({ page }) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }: MessageEvent<Blob | undefined>) => {
        port1.close();
        done(data);
      };
      page.postMessage(wanted, [port2]);
    }),
  );
  return serveFile(file, request);
}
