import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { env } from 'node:process';

/** A program of this machine, which ends together with all that it has started. */
export class Program {
  /** What it has written so far. */
  output = '';
  private readonly process: ChildProcess;

  constructor(file: string, options: string[], environment: Record<string, string> = {}) {
    this.process = spawn(file, options, {
      detached: true, stdio: ['ignore', 'pipe', 'pipe'], env: { ...env, ...environment },
    });
    this.process.on('error', (error) => this.output += `${file}: ${error.message}\n`);
    for (const stream of [this.process.stdout!, this.process.stderr!]) stream.on('data', (text) => this.output += text);
  }

  /** Waits until it writes this, and answers the first group. */
  async says(expected: RegExp): Promise<string> {
    for (let tries = 0; tries < 600; tries++) {
      const found = expected.exec(this.output)?.[1];
      if (found) return found;
      await new Promise((done) => setTimeout(done, 100));
    }
    throw new Error(`It should have written ${expected}:\n${this.output}`);
  }

  async end(): Promise<void> {
    const { pid, exitCode } = this.process;
    if (!pid || exitCode !== null) return;
    const ended = once(this.process, 'exit');
    process.kill(-pid, 'SIGKILL');
    await ended;
  }
}
