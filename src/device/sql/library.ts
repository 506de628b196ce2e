import init, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/**
 * Loads SQLite.
 *
 * @param onFileError Receives the true reason of a failed access to a file, which the error of the statement leaves out.
 */
export function loadSqlite(onFileError?: (error: Error) => void): Promise<Sqlite3Static> {
  Object.assign(globalThis, {
    sqlite3ApiConfig: {
      warn: () => undefined, // what it says comes as an error too
      error: (...details: unknown[]) => onFileError?.(details.at(-1) as Error),
    },
  });
  return (init as (options: object) => Promise<Sqlite3Static>)({ locateFile: () => '/sqlite3.wasm' });
}
