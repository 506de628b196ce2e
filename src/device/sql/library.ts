import init, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/**
 * Loads SQLite.
 *
 * @param onFileError Receives the error of the browser when a file can't be read or written. The error of SQLite
 * doesn't say the reason.
 */
export function loadSqlite(onFileError?: (error: Error) => void): Promise<Sqlite3Static> {
  Object.assign(globalThis, {
    sqlite3ApiConfig: {
      // the same warnings are also reported as errors
      warn: () => undefined,
      error: (...details: unknown[]) => onFileError?.(details.at(-1) as Error),
    },
  });
  return (init as (options: object) => Promise<Sqlite3Static>)({ locateFile: () => '/sqlite3.wasm' });
}
