// Runs all unit tests. Several test files share a page, which is much faster than opening a page for each. As one file
// can disturb another in rare cases, files with failed tests run again, each in a page of its own.
import { spawnSync } from 'node:child_process';
import fs from 'node:fs';
import { env, exit } from 'node:process';
import { npm } from './npm.mjs';

const REPORT = 'test-results/unit.json';

/** @param {string[]} options */
function run(...options) {
  fs.rmSync(REPORT, { force: true });
  const { status } = spawnSync(...npm('exec', '--', 'vitest', 'run', ...options), {
    stdio: ['ignore', 'inherit', 'inherit'],
    env: { ...env, CI: 'true' },
  });
  return { status, report: fs.existsSync(REPORT) ? JSON.parse(fs.readFileSync(REPORT, 'utf8')) : undefined };
}

const first = run();
const failed = first.report?.testResults.filter(({ status }) => status === 'failed') ?? [];
if (!failed.length) exit(first.status ?? 1);

console.log(`\nOnce more, each in a page of its own:\n${failed.map(({ name }) => name).join('\n')}`);
const second = run('--isolate', ...failed.map(({ name }) => name));
if (second.report) {
  // what has failed the first time stays in the report
  for (const file of second.report.testResults) {
    const before = failed.find(({ name }) => name === file.name);
    file.message ||= before.message;
    for (const test of file.assertionResults) {
      const { failureMessages = [] } = before.assertionResults.find(({ fullName }) => fullName === test.fullName) ?? {};
      test.failureMessages.unshift(...failureMessages);
    }
  }
  const others = first.report.testResults.filter((file) => !failed.includes(file));
  fs.writeFileSync(REPORT, JSON.stringify({ testResults: [...others, ...second.report.testResults] }));
}
exit(second.status ?? 1);
