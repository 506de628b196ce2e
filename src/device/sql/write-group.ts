import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

interface Write {
  run: () => unknown;
  resolve: (value: never) => void;
  reject: (error: unknown) => void;
}

/**
 * Writes several changes to the disk in one transaction, as that takes no longer than a single one. Each caller gets an
 * answer when its change is on the disk. If one change fails, this doesn't affect the others.
 */
export class WriteGroup {
  private writes: Write[] = [];
  /** Functions that report success to the callers, to be called when all changes are on the disk. */
  private answers = new Map<Write, () => void>();
  private readonly later = new MessageChannel();

  constructor(
    private readonly db: Database,
    private readonly sqlite3: Sqlite3Static,
  ) {
    this.later.port1.onmessage = () => this.finish();
  }

  /** Makes a change in the transaction that it shares with others. */
  add<T>(run: () => T): Promise<T> {
    return new Promise((resolve, reject) => {
      const write: Write = { run, resolve, reject };
      if (!this.writes.length) {
        this.db.exec('BEGIN');
        // this message arrives after all calls that are waiting already, so their changes join the transaction
        this.later.port2.postMessage(undefined);
      }
      this.writes.push(write);
      this.attempt(write);
      // SQLite has cancelled the whole transaction, for example because the disk is full
      if (!this.isOpen()) this.runOneByOne();
    });
  }

  /** Ends the transaction. This is necessary before statements that can't run in one. */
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
