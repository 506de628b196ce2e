import { env, execPath } from 'node:process';

/**
 * What to start for an npm command, as in `spawnSync(...npm('run', 'build'))`. On Windows `npm` is a script, which
 * Node doesn't start. But the npm that runs already tells everywhere where its own code is.
 */
export function npm(...args) {
  return env.npm_execpath ? [execPath, [env.npm_execpath, ...args]] : ['npm', args];
}
