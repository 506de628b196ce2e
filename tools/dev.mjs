// `npm run dev`: the app and the demo site, both as their sources are at any moment.
import { spawn } from 'node:child_process';
import { npm } from './npm.mjs';
import { APP_PORT, requirePorts, SITE_PORT } from './ports.mjs';

await requirePorts({ localhost: APP_PORT, '127.0.0.1': SITE_PORT });

const run = (...command) => spawn(...npm('exec', '--', ...command), { stdio: 'inherit' });
const processes = [run('tsx', 'watch', '--clear-screen=false', '--include', './demo-site/**/*', 'demo-site/main.ts'), run('vite')];

for (const child of processes) child.on('exit', () => processes.forEach((other) => other.kill()));
