import { execFileSync } from 'node:child_process';
import fs from 'node:fs';
import { SITE_PORT } from './ports.mjs';

const file = new URL('../src/assets/env.json', import.meta.url);

function lastCommit() {
  try {
    return execFileSync('git', ['rev-parse', 'HEAD'], { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim();
  } catch {
    return '';
  } // there is no commit if the source code comes from an archive
}

/**
 * The content of "assets/env.json": the configuration of the app, and information about the build.
 *
 * @param {'production' | 'development' | 'testing'} mode
 */
export function environment(mode) {
  const { config } = JSON.parse(fs.readFileSync(file, 'utf8'));
  for (const site of Object.values(config.demo_sites)) site.url ??= `http://127.0.0.1:${SITE_PORT}`;
  // left out for tests, as their files are reused as long as nothing changes
  const made = mode === 'testing' ? {} : { lastCommitHash: lastCommit(), compilationTime: Date.now() };
  return {
    config,
    build: {
      version: config.versionname,
      isProduction: mode === 'production',
      isTesting: mode === 'testing',
      isDevelopment: mode === 'development',
      ...made,
    },
  };
}
