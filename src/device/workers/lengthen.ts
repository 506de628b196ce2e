import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/** How much is written at once, in bytes. */
const STEP = 65536;

type Method = (file: number, ...args: (number | bigint)[]) => number;

/**
 * Makes a file of a database at least this long, in bytes. SQLite ignores what it hasn't written there itself, and needs
 * no more room when it does. Throws if the device has none.
 */
export function lengthen(sqlite3: Sqlite3Static, db: Database, kind: 'data' | 'log', length: number): void {
  const { capi, wasm } = sqlite3;
  const pointer = kind === 'log' ? capi.SQLITE_FCNTL_JOURNAL_POINTER : capi.SQLITE_FCNTL_FILE_POINTER;
  wasm.scopedAllocCall(() => {
    const answer = wasm.scopedAlloc(8);
    capi.sqlite3_file_control(db, 'main', pointer, answer);
    const file = wasm.peekPtr(answer);
    // the types lack the "$" with which the library names what lies in memory
    const methods = new capi.sqlite3_io_methods(new capi.sqlite3_file(file).$pMethods) as unknown as {
      [name in '$xFileSize' | '$xWrite']: number;
    };
    const call = (name: keyof typeof methods, ...args: (number | bigint)[]): void => {
      const code = (wasm.functionEntry(methods[name]) as Method)(file, ...args);
      if (code) throw Object.assign(new Error('The database can’t get more room.'), { resultCode: code });
    };
    call('$xFileSize', answer);
    const size = Number(wasm.peek64(answer));
    if (size >= length) return;
    const zeros = wasm.scopedAlloc(STEP);
    wasm.heap8u().fill(0, zeros, zeros + STEP);
    for (let at = size; at < length; at += STEP) call('$xWrite', zeros, Math.min(STEP, length - at), BigInt(at));
  });
}
