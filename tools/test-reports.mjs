// Reads the reports of unit tests and stories.
import path from 'node:path';
import { stripVTControlCharacters } from 'node:util';

/** Longer reasons are cut off. They begin with what was expected, and go on with what the page was like. */
const LONGEST_REASON = 300;

/**
 * @typedef {object} Results
 * @property {number} passed
 * @property {number} failed
 * @property {string[]} secondTries The tests that failed first and passed then, each with the reason in one line.
 */

/** @returns {Results} */
export function readUnitReport({ testResults }) {
  const tests = testResults.flatMap(({ name, assertionResults }) =>
    assertionResults.map((test) => ({ ...test, name })),
  );
  const having = (state) => tests.filter(({ status }) => status === state);
  const files = testResults.filter(({ status, message }) => status === 'passed' && message);
  return {
    passed: having('passed').length,
    failed: having('failed').length,
    secondTries: [
      ...files.map(({ name, message }) => describe(name, '', message)),
      ...having('passed')
        .filter(({ failureMessages }) => failureMessages.length)
        .map(({ name, fullName, failureMessages }) => describe(name, fullName, failureMessages[0])),
    ],
  };
}

/** @returns {Results} */
export function readStoryReport({ stats, suites }) {
  const specs = (suite) => [...suite.specs, ...(suite.suites ?? []).flatMap(specs)];
  return {
    passed: stats.expected + stats.flaky,
    failed: stats.unexpected,
    secondTries: suites
      .flatMap(specs)
      .flatMap(({ file, title, tests }) =>
        tests
          .filter(({ status }) => status === 'flaky')
          .map(({ results }) =>
            describe(path.join('e2e', file), title, results[0].error?.message ?? results[0].status),
          ),
      ),
  };
}

/**
 * @param {string} file
 * @param {string} title
 * @param {string} reason
 */
function describe(file, title, reason) {
  const text = stripVTControlCharacters(reason)
    // where in the code it happened
    .replace(/\n\s+at [^]*/, '')
    .replace(/\s+/g, ' ');
  return `${path.relative('', file)} ${title.trim()}: ${text.trim().slice(0, LONGEST_REASON)}`;
}
