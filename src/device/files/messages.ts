import type { FileError, TransferError } from './errors';

/** What the page tells the file worker: to run an operation, or to stop one. */
export type Request = { id: number; name: string; args: unknown[] } | { id: number; abort: true };

/** What the worker answers: any number of steps, then a value or an error. */
export type Answer =
  | { id: number; progress: [done: number, total?: number] }
  | { id: number; value: unknown }
  | { id: number; error: ErrorRecord };

/** An error as it crosses to the page, where it becomes an object of its class again. */
export type ErrorRecord =
  | { file: Pick<FileError, 'code' | 'message'> }
  | { transfer: Pick<TransferError, 'code' | 'source' | 'message' | 'exception' | 'status'> };

/** How a running operation reports its progress and learns that it should stop. */
export interface Task {
  progress: (done: number, total?: number) => void;
  signal: AbortSignal;
}
