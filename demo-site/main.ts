// Starts the demo site. If a folder is given, also serves the built app that is in it.
import { environment } from '../tools/environment.mjs';
import { requirePorts, SITE_PORT } from '../tools/ports.mjs';
import { installPlugins } from './data/siteplugins';
import { startServer } from './server';

const accounts = Object.values(
  environment('development').config.demo_sites as Record<string, { username: string; password: string }>,
);
const app = process.argv[2];
await requirePorts({ '127.0.0.1': SITE_PORT });
const { url, site } = await startServer({ port: SITE_PORT, app });
installPlugins(site);

if (app) console.log(`\nThe app:   ${url}`);
console.log(`The site:  ${site.url}`);
for (const { username, password } of accounts) console.log(`  log in as "${username}" with the password "${password}"`);
