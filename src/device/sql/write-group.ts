import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

interface Write {
  run: () => unknown;
  resolve: (value: never) => void;
  reject: (error: unknown) => void;
}

/**
 * Puts all writes that wait at one moment onto the disk together: that takes as long as one of them.
 * Each is answered once it is there, and fails only by its own fault.
 */
export class WriteGroup {
  private writes: Write[] = [];
  /** What to tell each of them when all are on the disk. */
  private answers = new Map<Write, () => void>();
  private readonly later = new MessageChannel();

  constructor(private readonly db: Database, private readonly sqlite3: Sqlite3Static) {
    this.later.port1.onmessage = () => this.finish();
  }

  /** Runs a write together with others. */
  add<T>(run: () => T): Promise<T> {
    return new Promise((resolve, reject) => {
      const write: Write = { run, resolve, reject };
      if (!this.writes.length) {
        this.db.exec('BEGIN');
        this.later.port2.postMessage(undefined); // it arrives after all calls that wait already
      }
      this.writes.push(write);
      this.attempt(write);
      if (!this.isOpen()) this.runOneByOne(); // a full disk, for one, undoes them all
    });
  }

  /** Ends the transaction, as must be done before anything that can't be part of one. */
  finish(): void {
    if (!this.writes.length) return;
    try {
      this.db.exec('COMMIT');
    } catch {
      if (this.isOpen()) this.db.exec('ROLLBACK');
      this.runOneByOne();
      return;
    }
    this.answer();
  }

  private runOneByOne(): void {
    this.writes.forEach((write) => this.attempt(write));
    this.answer();
  }

  private attempt(write: Write): void {
    try {
      const value = write.run();
      this.answers.set(write, () => write.resolve(value as never));
    } catch (error) {
      this.answers.set(write, () => write.reject(error));
    }
  }

  private answer(): void {
    const answers = [...this.answers.values()];
    this.writes = [];
    this.answers = new Map();
    answers.forEach((answer) => answer());
  }

  private isOpen(): boolean {
    return !this.sqlite3.capi.sqlite3_get_autocommit(this.db);
  }
}
