import { playwright } from '@vitest/browser-playwright';
import { devices } from 'playwright';
import { defineConfig } from 'vitest/config';
import { angularJit, packagesInUse, source } from './tools/angular-jit';
import { contentHostPlugin } from './tools/content-host';
import { environment } from './tools/environment.mjs';
import { generate } from './tools/generate.mjs';
import { chromium } from './tools/chromium';

const ci = !!process.env['CI'];
generate();

/** Vite shows its errors in the page, where they would cover what all later tests click on. */
const noOverlay = {
  name: 'no-overlay',
  enforce: 'pre' as const,
  transform: {
    filter: { id: /vite\/dist\/client\/client\.mjs/ },
    handler: (code: string) => code.replace('__HMR_ENABLE_OVERLAY__', 'false'),
  },
};

/** Pictures of the demo site are not there, and nobody waits until the network says so. */
const offline = { ...chromium, args: [...chromium.args, '--host-resolver-rules=MAP *.example ~NOTFOUND'] };

export default defineConfig({
  plugins: [contentHostPlugin(), angularJit(), noOverlay],
  publicDir: '.generated',
  define: { KESTRO_ENVIRONMENT: JSON.stringify(environment('testing')) },
  esbuild: {
    supported: { 'async-await': false },
    tsconfigRaw: { compilerOptions: { experimentalDecorators: true, useDefineForClassFields: false } },
  },
  resolve: {
    alias: [{ find: /^@\//, replacement: source }],
    mainFields: ['browser', 'module', 'main'] /* one copy of moment */,
  },
  optimizeDeps: {
    noDiscovery: true,
    include: packagesInUse(),
    esbuildOptions: { supported: { 'async-await': false } },
  },
  // a page for each file would load a thousand modules again; src/testing/setup.ts tidies up
  test: {
    include: ['src/**/*.spec.ts'],
    setupFiles: ['src/testing/setup.ts'],
    isolate: false,
    restoreMocks: true,
    retry: ci ? 1 : 0,
    maxWorkers: ci ? 6 : 2,
    // on a busy machine a second is nothing (see also src/testing/setup.ts)
    expect: { poll: { timeout: 30_000 } },
    testTimeout: 60_000,
    // many tests provoke errors, which the app writes to the console
    silent: 'passed-only',
    onConsoleLog: (text) => !text.includes('IonicModule has been deprecated'),
    // a timer that outlived its test
    onUnhandledError: ({ message }) => !message.includes('The injector is not ready yet'),
    reporters: ci ? ['dot', ['json', { outputFile: 'test-results/unit.json' }]] : ['default'],
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      viewport: { width: 412, height: 839 },
      provider: playwright({ launchOptions: offline, contextOptions: { userAgent: devices['Pixel 7'].userAgent } }),
      instances: [{ browser: 'chromium' }],
    },
  },
});
