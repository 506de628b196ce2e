// The development server: each file is compiled when the browser asks for it, so that it starts at once and an edit shows in a moment.
// Types are left to `npm run check` and to the build.
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { angularJit, packagesInUse, source } from './tools/angular-jit';
import { contentHostPlugin } from './tools/content-host';
import { environment } from './tools/environment.mjs';
import { generate } from './tools/generate.mjs';

const LOCAL_PATH = '/_local/';
generate(true);

export default defineConfig(({ mode }) => ({
  root: source,
  publicDir: fileURLToPath(new URL('./.generated', import.meta.url)),
  cacheDir: fileURLToPath(new URL(`./node_modules/.vite-${mode}`, import.meta.url)),
  plugins: [contentHostPlugin(), angularJit(), hostPage(mode === 'gallery' ? 'testing/gallery/main.ts' : 'main.ts'), noLocalFiles],
  define: { KESTRO_ENVIRONMENT: JSON.stringify(environment('development')) },
  resolve: { alias: [{ find: /^@\//, replacement: source }], mainFields: ['browser', 'module', 'main'] /* one copy of moment */ },
  esbuild: { supported: { 'async-await': false }, tsconfigRaw: { compilerOptions: { experimentalDecorators: true, useDefineForClassFields: false } } },
  optimizeDeps: { noDiscovery: true, include: packagesInUse(), esbuildOptions: { supported: { 'async-await': false } } },
  // A stored page of somebody else must not frame the app and lead the user's taps.
  server: { port: 4200, host: 'localhost', hmr: false, headers: { 'Content-Security-Policy': "frame-ancestors 'self'" } },
}));

/** The build adds scripts and styles to the host page; here one module loads them as they are. */
function hostPage(main: string): Plugin {
  const entry = '/entry.js';
  return {
    name: 'host-page',
    resolveId: (id: string) => (id === entry ? id : undefined),
    load: (id: string) => (id === entry ? `import 'zone.js';\nimport '/theme/global.scss';\nimport '/${main}';` : undefined),
    transformIndexHtml: () => [{ tag: 'script', attrs: { type: 'module', src: entry }, injectTo: 'body' }],
  };
}

/** What the service worker did not answer does not exist: never the start page. */
const noLocalFiles: Plugin = {
  name: 'no-local-files',
  configureServer: (server) => void server.middlewares.use((request, response, next) => {
    if (!request.url?.startsWith(LOCAL_PATH)) return next();
    response.statusCode = 404;
    response.end();
  }),
};
