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
  /** The length of the database when the transaction began. */
  private pages = 0;

  /**
   * @param makeRoom Called before a transaction ends that has made the database longer, with the number of its pages.
   * Throws if the device has no room for them.
   */
  constructor(
    private readonly db: Database,
    private readonly sqlite3: Sqlite3Static,
    private readonly makeRoom: (pages: number) => void = () => undefined,
  ) {
    this.later.port1.onmessage = () => this.finish();
  }

  /** Makes a change in the transaction that it shares with others. */
  add<T>(run: () => T): Promise<T> {
    return new Promise((resolve, reject) => {
      const write: Write = { run, resolve, reject };
      if (!this.writes.length) {
        this.begin();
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
      this.commit();
    } catch {
      this.runOneByOne();
      return;
    }
    this.answer();
  }

  private begin(): void {
    this.pages = this.countPages();
    this.db.exec('BEGIN');
  }

  private commit(): void {
    try {
      const pages = this.countPages();
      if (pages > this.pages) this.makeRoom(pages);
      this.db.exec('COMMIT');
    } catch (error) {
      if (this.isOpen()) this.db.exec('ROLLBACK');
      throw error;
    }
  }

  private runOneByOne(): void {
    try {
      // the log may have been full, and has room again after this
      this.db.exec('PRAGMA wal_checkpoint');
    } catch {
      // then the changes below fail, too, and tell why
    }
    for (const write of this.writes) {
      try {
        this.begin();
        this.attempt(write);
        // otherwise, the attempt has failed with the whole transaction
        if (this.isOpen()) this.commit();
      } catch (error) {
        this.answers.set(write, () => write.reject(error));
      }
    }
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

  private countPages(): number {
    return this.db.selectValue('PRAGMA page_count') as number;
  }

  private isOpen(): boolean {
    return !this.sqlite3.capi.sqlite3_get_autocommit(this.db);
  }
}
