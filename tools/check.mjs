// `npm run check -- <folder>` checks the types, templates, style and format of one feature.
import { spawnSync } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import process, { argv, pid } from 'node:process';
import { npm } from './npm.mjs';

const folders = argv.slice(2).length ? argv.slice(2) : ['src'];
const config = `src/.check-${pid}.tsconfig.json`;
fs.writeFileSync(
  config,
  JSON.stringify({
    extends: './tsconfig.json',
    // some of the tools are written in JavaScript
    compilerOptions: { allowJs: true },
    include: folders.map((folder) => path.relative('src', folder) || '.'),
  }),
);
try {
  const run = (...args) => spawnSync(...npm('exec', '--', ...args), { stdio: 'inherit' }).status;
  const types = run('ngc', '-p', config, '--noEmit');
  const style = run('eslint', ...folders);
  // the same files as in `npm run format`
  const files = folders.map((name) => (fs.statSync(name).isDirectory() ? `${name}/**/*.{ts,mjs,js,html,scss}` : name));
  const format = run('prettier', '--check', '--log-level', 'warn', ...files);
  process.exitCode = types || style || format ? 1 : 0;
} finally {
  fs.rmSync(config);
}
