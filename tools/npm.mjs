import { env, execPath } from 'node:process';

/**
 * The program and arguments for an npm command, to be used as in `spawnSync(...npm('run', 'build'))`. On Windows, `npm`
 * is a script that Node can't start. But when npm runs a script, it sets a variable with the path of its own code,
 * which works on all systems.
 */
export function npm(...args) {
  return env.npm_execpath ? [execPath, [env.npm_execpath, ...args]] : ['npm', args];
}
