import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { env } from 'node:process';

/** Runs a program. When it is ended, all programs that it has started are ended as well. */
export class Program {
  /** All output of the program so far. */
  output = '';
  private readonly process: ChildProcess;

  constructor(file: string, options: string[], environment: Record<string, string> = {}) {
    this.process = spawn(file, options, {
      detached: true,
      stdio: ['ignore', 'pipe', 'pipe'],
      env: { ...env, ...environment },
    });
    this.process.on('error', (error) => (this.output += `${file}: ${error.message}\n`));
    for (const stream of [this.process.stdout!, this.process.stderr!])
      stream.on('data', (text) => (this.output += text));
  }

  /** Waits until the output matches, and answers the first group of the match. */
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
