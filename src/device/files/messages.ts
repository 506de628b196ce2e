import type { FileError, TransferError } from './errors';

/** Messages from the page to the file worker, which start or stop an operation. */
export type Request = { id: number; name: string; args: unknown[] } | { id: number; abort: true };

/** Messages from the worker to the page: progress, and at the end a value or an error. */
export type Answer =
  | { id: number; progress: [done: number, total?: number] }
  | { id: number; value: unknown }
  | { id: number; error: ErrorRecord };

/** An error as it is sent to the page, which makes an object of the right class from it. */
export type ErrorRecord =
  | { file: Pick<FileError, 'code' | 'message'> }
  | { transfer: Pick<TransferError, 'code' | 'source' | 'message' | 'exception' | 'status'> };

/** Lets a running operation report its progress, and tells it when to stop. */
export interface Task {
  progress: (done: number, total?: number) => void;
  signal: AbortSignal;
}
