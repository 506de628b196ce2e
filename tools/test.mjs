// `npm test` runs all checks, even if one of them fails. The last line of the output says how many have passed.
import { spawnSync } from 'node:child_process';
import fs from 'node:fs';
import { env, exit } from 'node:process';
import { findFirefox, hasWebKit } from './browser.mjs';
import { npm } from './npm.mjs';
import { readStoryReport, readUnitReport } from './test-reports.mjs';

let passed = 0;
let failed = 0;
/** @type {string[]} */
const secondTries = [];

/** Runs one check. If it has a report with single tests, these are counted, otherwise the check itself. */
function step(title, script, report, read) {
  const start = Date.now();
  console.log(`\n— ${title}`);
  if (report) fs.rmSync(report, { force: true });
  const { status } = spawnSync(...npm('run', '--silent', script), {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...env, CI: 'true' },
  });
  const results = report && fs.existsSync(report) && read(JSON.parse(fs.readFileSync(report, 'utf8')));
  if (results) {
    passed += results.passed;
    failed += results.failed;
    secondTries.push(...results.secondTries);
  }
  if (!report && status === 0) passed++;
  if (status !== 0 && !results?.failed) failed++;
  console.log(`${title}: ${status === 0 ? 'good' : 'failed'} after ${Math.round((Date.now() - start) / 1000)} s`);
  return status === 0;
}

// the cache is deleted, as it doesn't notice when a change in one file causes an error in another one
fs.rmSync('.angular/eslint', { force: true, recursive: true });
step('Format', 'format:check');
step('Style', 'lint');
step('Types', 'types');
step('Translations', 'texts');
const built = step('Production build', 'build') && step('Gallery of the shared elements', 'gallery');
step('Unit tests', 'unit:all', 'test-results/unit.json', readUnitReport);
const missing = [!findFirefox() && 'Firefox', !hasWebKit() && 'WebKit'].filter((name) => name);
if (missing.length) console.log(`\nNot installed here, and so not tried: ${missing.join(' and ')}`);
if (built) step('End-to-end tests', 'e2e:built', 'test-results/e2e.json', readStoryReport);

// people have no second try
if (secondTries.length) console.log(`\nFailed first, and passed at the second try:\n${secondTries.join('\n')}`);

console.log(`\n${passed} passed, ${failed} failed`);
exit(failed ? 1 : 0);
