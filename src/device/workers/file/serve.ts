/*
 * Runs functions in a worker when the page asks for them by name, and answers with the id of the
 * request: progress reports while the function works, and its value or a plain record of its
 * error. Requests can overlap, so the controllers of the running ones are kept by id, where a
 * later message can find and abort them.
 */
import { FileError, FileErrorCode, TransferError } from '@/device/files/errors';
import type { Answer, ErrorRecord, Request, Task } from '@/device/files/messages';

/** Shortest time between two progress reports, in milliseconds, as each one causes work in the page. */
const REPORT_INTERVAL = 100;

const CODES: Record<string, [FileErrorCode, string]> = {
  NotFoundError: [FileErrorCode.NOT_FOUND, 'The file was not found.'],
  TypeMismatchError: [FileErrorCode.WRONG_KIND, 'A folder stands where a file is meant, or the reverse.'],
  NoModificationAllowedError: [FileErrorCode.IN_USE, 'The file is in use.'],
  QuotaExceededError: [FileErrorCode.DISK_FULL, 'The device is full.'],
  InvalidModificationError: [FileErrorCode.INVALID_MODIFICATION, 'The folder is not empty.'],
};

/** Lets the page call the given functions. Each gets its task as the last argument. */
export function serve(functions: Record<string, (...args: never[]) => unknown>): void {
  const running = new Map<number, AbortController>();
  const answer = (message: Answer): void => postMessage(message);

  addEventListener('message', async ({ data }: MessageEvent<Request>) => {
    const { id } = data;
    // This only sends the signal: the function has to end by itself, and its outcome is still
    // answered. For an id that has already finished, nothing happens.
    if ('abort' in data) return running.get(id)?.abort();

    const stop = new AbortController();
    running.set(id, stop);
    try {
      const task = { signal: stop.signal, progress: reporter(id, answer) };
      answer({ id, value: await functions[data.name](...([...data.args, task] as never[])) });
    } catch (error) {
      answer({ id, error: record(error) });
    } finally {
      running.delete(id);
    }
  });
}

function reporter(id: number, answer: (message: Answer) => void): Task['progress'] {
  let last = 0;
  return (done, total) => {
    // The first report and the one that completes the total always pass. Of reports after 0, 40
    // and 120 ms, the second is dropped.
    if (done !== total && Date.now() - last < REPORT_INTERVAL) return;
    last = Date.now();
    answer({ id, progress: [done, total] });
  };
}

function record(error: unknown): ErrorRecord {
  if (error instanceof TransferError) {
    const { code, source, message, exception, status } = error;
    return { transfer: { code, source, message, exception, status } };
  }
  if (error instanceof FileError) return { file: { code: error.code, message: error.message } };
  const { name, message } = error as Error;
  // Errors with other names count as not readable and keep their own message.
  const [code, text] = CODES[name] ?? [FileErrorCode.NOT_READABLE, message];
  return { file: { code, message: text } };
}
