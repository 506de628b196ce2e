/*
 * Extends the test of Playwright with a demo site and a browser page for the chosen engine. The
 * engine first prepares the built app, which the server then delivers, and it also starts the
 * browser behind the page. Both are ended after each test.
 */
import { writeFile } from 'node:fs/promises';
import { test as base } from '@playwright/test';
import { type DemoServer, startServer } from '../../demo-site/server';
import { EnginePage } from './page';
import type { Engine } from './webdriver';

interface Fixtures {
  engine: Engine;
  /** A new demo site for each test. The built app is on the same port. */
  server: DemoServer;
  phone: EnginePage;
}

export const test = base.extend<Fixtures>({
  engine: [undefined!, { option: true }],
  server: async ({ engine }, use, info) => {
    const app = await engine.prepareApp(process.env['E2E_APP'] ?? 'dist', info.outputPath('app'));
    const server = await startServer({ app });
    await use(server);
    // A test may have closed the server already to play an outage; closing it again does no harm.
    server.server.close();
    server.server.closeAllConnections();
  },
  phone: async ({ engine }, use, info) => {
    const driver = await engine.start();
    try {
      await use(new EnginePage(driver));
      // The rest is for unexpected results. It needs the browser, which is therefore ended last;
      // the finally block also runs after this return.
      if (info.status === info.expectedStatus) return;
      await writeFile(info.outputPath('console.txt'), driver.log());
      const screen = (await driver.send('TakeScreenshot', {})) as string;
      await writeFile(info.outputPath('screen.png'), Buffer.from(screen, 'base64'));
    } finally {
      await driver.end();
    }
  },
});
