import { beforeAll } from 'vitest';

/**
 * Loads what templates and scripts of sites can use before the tests of a file. It reaches into all features, which
 * takes its time.
 */
export function loadCompiler(): void {
  beforeAll(() => Promise.all([import('./services/template-modules'), import('./services/exposed-services')]), 90_000);
}
