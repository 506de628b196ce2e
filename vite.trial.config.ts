/*
 * Serves the app for development on port 4210, or the gallery in mode "gallery", with a cache
 * folder that both modes share. If the port is taken, Vite tries the next one.
 */
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { source } from './tools/angular-jit';
import { appBundle } from './tools/app-bundle';
import { contentHostPlugin } from './tools/content-host';
import { environment } from './tools/environment.mjs';
import { generate } from './tools/generate.mjs';

const LOCAL_PATH = '/_local/';
generate(true);

export default defineConfig(({ mode }) => ({
  root: source,
  publicDir: fileURLToPath(new URL('./.generated', import.meta.url)),
  cacheDir: fileURLToPath(new URL(`./node_modules/.vite-trial`, import.meta.url)),
  plugins: [contentHostPlugin(), appBundle(mode === 'gallery' ? 'testing/gallery/main.ts' : 'main.ts',
    { KESTRO_ENVIRONMENT: JSON.stringify(environment('development')) }), noLocalFiles],
  optimizeDeps: { noDiscovery: true },
  server: { port: 4210, host: 'localhost', hmr: false, headers: { 'Content-Security-Policy': "frame-ancestors 'self'" } },
}));
/**
 * Can stand below the export, as the config function reads it only when Vite calls it, after the
 * whole module has run.
 */
const noLocalFiles: Plugin = {
  name: 'no-local-files',
  // `use` returns the middleware app, itself a function, and Vite would call a returned function
  // as a later hook, so `void` drops it. Added here, the handler runs before Vite's own fallback
  // to index.html.
  configureServer: (server) => void server.middlewares.use((request, response, next) => {
    if (!request.url?.startsWith(LOCAL_PATH)) return next();
    response.statusCode = 404;
    response.end();
  }),
};
