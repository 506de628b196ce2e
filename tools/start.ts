// `npm start` and `npm run dev`: the app and a demo site to log in to.
import { createServer } from 'vite';
import { startServer } from '../demo-site/server';
import { environment } from './environment.mjs';

const { demo_sites: accounts } = environment('development').config as { demo_sites: Record<string, { url: string; username: string; password: string }> };
const dev = process.argv.includes('--dev');
/**
 * An account without a `url` of its own gets one with `SITE_PORT`, so with `PORT` unset this is
 * 4200 + 100 = 4300.
 */
const port = Number(new URL(accounts['student'].url).port);
let { url } = await startServer({ port, app: dev ? undefined : 'dist' });

if (dev) {
  const vite = await createServer({ configFile: 'vite.config.ts' });
  await vite.listen();
  // Vite sets `resolvedUrls` only once it is listening, so `listen()` has to come first. Without
  // `--dev`, the address from `startServer` is printed instead.
  url = vite.resolvedUrls!.local[0];
}
console.log(`\nThe app:   ${url}\nThe site:  ${accounts['student'].url}`);
for (const { username, password } of Object.values(accounts)) console.log(`  log in as "${username}" with the password "${password}"`);
console.log('Stop it with Ctrl+C.');
