// `npm run dev` starts the app and the demo site. Both are updated when their source code changes.
import { spawn } from 'node:child_process';
import { execPath } from 'node:process';
import { APP_PORT, requirePorts, SITE_PORT } from './ports.mjs';

await requirePorts({ localhost: APP_PORT, '127.0.0.1': SITE_PORT });

// The programs are started without npm: ending npm would leave them running, and their ports in use.
const run = (program, ...options) => spawn(execPath, [`node_modules/${program}`, ...options], { stdio: 'inherit' });
const processes = [
  run('tsx/dist/cli.mjs', 'watch', '--clear-screen=false', '--include', './demo-site/**/*', 'demo-site/main.ts'),
  run('vite/bin/vite.js'),
];

for (const child of processes) child.on('exit', () => processes.forEach((other) => other.kill()));
