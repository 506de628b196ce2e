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

export default defineConfig({ plugins: [contentHostPlugin(), angularJit()],
  publicDir: '.generated',
  define: { KESTRO_ENVIRONMENT: JSON.stringify(environment('testing')) },
  esbuild: { supported: { 'async-await': false }, tsconfigRaw: { compilerOptions: { experimentalDecorators: true, useDefineForClassFields: false } } },
  resolve: { alias: [{ find: /^@\//, replacement: source }], mainFields: ['browser', 'module', 'main'] /* one copy of moment */ },
  optimizeDeps: { noDiscovery: true, include: packagesInUse(), esbuildOptions: { supported: { 'async-await': false } } },
  test: { include: ['src/**/*.spec.ts'], setupFiles: ['src/testing/setup.ts'], isolate: ci, // a page for each file: slower, but no test can disturb another
     restoreMocks: true, retry: ci ? 1 : 0, maxWorkers: ci ? 6 : 2, expect: { poll: { timeout: 10_000 } }, // on a busy machine a second is nothing
    onConsoleLog: (text) => !text.includes('IonicModule has been deprecated'),
    reporters: ci ? ['dot', ['json', { outputFile: 'test-results/unit.json' }]] : ['default'],
    browser: { enabled: true, headless: true, screenshotFailures: false, viewport: { width: 412, height: 839 },
      provider: playwright({ launchOptions: chromium, contextOptions: { userAgent: devices['Pixel 7'].userAgent } }),
      instances: [{ browser: 'chromium' }] } } });
