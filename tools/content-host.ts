import { readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { fileURLToPath } from 'node:url';
import { type BuildOptions, buildSync } from 'esbuild';
import type { Plugin } from 'vite';

const device = fileURLToPath(new URL('../src/device', import.meta.url));
/** Script with the objects that SCORM packages look for in the surrounding windows. */
const runtimeScript = '../addons/mod/scorm/classes/frame-runtime.ts';
const linksScript = fileURLToPath(new URL('../src/assets/js/frame-links.js', import.meta.url));

/** During development, stored pages have the origin "<package>.content.localhost", with the port of the app. */
const DEVELOPMENT_HOST = /^[\w-]+\.content\.(localhost(?::\d+)?)$/;

/** Script that sets the origin of the app for the service worker. */
const ORIGIN_FILE = '/app-origin.js';

/**
 * Builds the two files for the host of stored pages: the frame page, which is only loaded from the server at the first
 * visit, and the service worker, which contains a copy of it.
 */
export function buildContentHost(): { page: string; worker: string } {
  const script = bundle('content-frame/page/frame.ts', {
    define: { FRAME_LINKS: JSON.stringify(readFileSync(linksScript, 'utf8')) },
  });
  const scripts = [bundle(runtimeScript), script]
    .map((text) => `<script>${text.replaceAll('</script', '<\\/script')}</script>`)
    .join('');
  const page = `<!doctype html><title>Content</title><style>html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0 }</style>
<iframe allow="fullscreen; autoplay; unload"></iframe>${scripts}`;
  return {
    page,
    worker: bundle('workers/content-worker.ts', {
      define: { FRAME_PAGE: JSON.stringify(page) },
      banner: { js: `importScripts('${ORIGIN_FILE}');` },
    }),
  };
}

/** Answers the requests to the host of stored pages. Real servers have to send the same answers. */
function contentHost(appOrigin: string): (request: IncomingMessage, response: ServerResponse) => void {
  const { page, worker } = buildContentHost();
  const headers = {
    'Content-Type': 'text/html',
    'Content-Security-Policy': `frame-ancestors ${appOrigin}`,
    'Origin-Agent-Cluster': '?1',
    'Permissions-Policy': 'unload=*',
  };
  return ({ url }, response) => {
    if (url === '/sw.js') response.writeHead(200, { 'Content-Type': 'text/javascript' }).end(worker);
    else if (url === ORIGIN_FILE)
      response.writeHead(200, { 'Content-Type': 'text/javascript' }).end(`APP_ORIGIN = ${JSON.stringify(appOrigin)};`);
    else if (url?.startsWith('/_frame/')) response.writeHead(200, headers).end(page);
    else response.writeHead(404).end();
  };
}

/**
 * The same for a local server, which also gets other requests. Answers whether the request was for the host of stored
 * pages.
 */
export function localContentHost(): (request: IncomingMessage, response: ServerResponse) => boolean {
  let host: { app: string; answer: ReturnType<typeof contentHost> } | undefined;
  return (request, response) => {
    const app = DEVELOPMENT_HOST.exec(request.headers.host ?? '')?.[1];
    if (!app) return false;
    if (host?.app !== app) host = { app, answer: contentHost(`http://${app}`) };
    host.answer(request, response);
    return true;
  };
}

/** Vite plugin that adds the host of stored pages to the development server and to the unit tests. */
export function contentHostPlugin(): Plugin {
  return {
    name: 'content-host',
    configureServer(server) {
      let answer = localContentHost();
      server.watcher.on('change', (file) => {
        if (/content-frame|workers|frame-links|mod.scorm.(?:classes|constants)/.test(file)) answer = localContentHost();
      });
      server.middlewares.use((request, response, next) => {
        if (!answer(request, response)) next();
      });
    },
  };
}

export function bundle(file: string, options?: BuildOptions): string {
  const { outputFiles } = buildSync({
    entryPoints: [`${device}/${file}`],
    bundle: true,
    minify: true,
    format: 'iife',
    target: 'es2022',
    tsconfig: `${device}/workers/tsconfig.json`,
    ...options,
    write: false,
  });
  return outputFiles[0].text;
}
