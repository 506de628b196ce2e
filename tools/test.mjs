// `npm test` runs all checks, even if one of them fails. The last line of the output says how many have passed.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import { constants, setPriority } from 'node:os';
import process, { env, stdout } from 'node:process';
import { findFirefox, hasWebKit } from './browser.mjs';
import { generate } from './generate.mjs';
import { npm } from './npm.mjs';
import { readStoryReport, readUnitReport } from './test-reports.mjs';

let passed = 0;
let failed = 0;
/** @type {string[]} */
const secondTries = [];

/**
 * Runs one check. Its output is shown at its end, as others run at the same time, or as it comes if it runs alone. If it
 * has a report with single tests, these are counted, otherwise the check itself.
 *
 * @param {string} title
 * @param {string} script
 * @param {{ isAlone?: boolean; isShort?: boolean; report?: string; read?: (report: any) => import('./test-reports.mjs').Results }} options
 */
async function step(title, script, { isAlone, isShort, report, read } = {}) {
  const start = Date.now();
  const output = [];
  if (report) fs.rmSync(report, { force: true });
  if (isAlone) console.log(`\n— ${title}`);
  const stdio = isAlone ? 'inherit' : 'pipe';
  const check = spawn(...npm('run', '--silent', script), {
    stdio: ['ignore', stdio, stdio],
    // "Types" checks every file and template, so the builds needn't do it again
    env: { ...env, CI: 'true', NG_BUILD_TYPE_CHECK: 'false' },
  });
  // all wait for the longest one in the end, so the others let it go ahead
  if (isShort) setPriority(check.pid, constants.priority.PRIORITY_BELOW_NORMAL);
  for (const stream of [check.stdout, check.stderr]) stream?.on('data', (part) => output.push(part));
  const [status] = await once(check, 'close');
  if (!isAlone) stdout.write(`\n— ${title}\n${Buffer.concat(output)}`);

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
// the build and the unit tests both need these files, and would write them at the same time
generate();
console.log('Checks, build and unit tests run side by side …');
const build = async () =>
  (await step('Production build', 'build')) && (await step('Gallery of the shared elements', 'gallery'));
const [built] = await Promise.all([
  build(),
  step('Unit tests', 'unit:all', { report: 'test-results/unit.json', read: readUnitReport }),
  step('Style', 'lint'),
  step('Types', 'types', { isShort: true }),
  step('Format', 'format:check', { isShort: true }),
  step('Translations', 'texts'),
]);
const missing = [!findFirefox() && 'Firefox', !hasWebKit() && 'WebKit'].filter((name) => name);
if (missing.length) console.log(`\nNot installed here, and so not tried: ${missing.join(' and ')}`);
if (built)
  await step('End-to-end tests', 'e2e:built', {
    isAlone: true,
    report: 'test-results/e2e.json',
    read: readStoryReport,
  });

// people have no second try
if (secondTries.length) console.log(`\nFailed first, and passed at the second try:\n${secondTries.join('\n')}`);

console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;
