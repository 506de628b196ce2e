// The development server: the app is bundled again when the page loads after an edit (tools/app-bundle.ts), which takes
// a moment.
// Types are left to `npm run check` and to the build.
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { source } from './tools/angular-jit';
import { appBundle } from './tools/app-bundle';
import { contentHostPlugin } from './tools/content-host';
import { environment } from './tools/environment.mjs';
import { generate } from './tools/generate.mjs';
import { APP_PORT } from './tools/ports.mjs';

const LOCAL_PATH = '/_local/';
generate(true);

export default defineConfig(({ mode }) => ({
  root: source,
  publicDir: fileURLToPath(new URL('./.generated', import.meta.url)),
  cacheDir: fileURLToPath(new URL(`./node_modules/.vite-${mode}`, import.meta.url)),
  plugins: [
    contentHostPlugin(),
    noLocalFiles,
    appBundle(mode === 'gallery' ? 'testing/gallery/main.ts' : 'main.ts', {
      KESTRO_ENVIRONMENT: JSON.stringify(environment('development')),
    }),
  ],
  optimizeDeps: { noDiscovery: true },
  // A stored page of somebody else must not frame the app and lead the user's taps.
  server: {
    port: APP_PORT,
    strictPort: true,
    host: 'localhost',
    hmr: false,
    headers: { 'Content-Security-Policy': "frame-ancestors 'self'" },
  },
}));

/** What the service worker did not answer does not exist: never the start page. */
const noLocalFiles: Plugin = {
  name: 'no-local-files',
  configureServer: (server) =>
    void server.middlewares.use((request, response, next) => {
      if (!request.url?.startsWith(LOCAL_PATH)) return next();
      response.statusCode = 404;
      response.end();
    }),
};
