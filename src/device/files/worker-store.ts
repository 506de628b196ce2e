/*
 * Turns each call of the store into a numbered message to a worker, and settles the call's promise
 * when an answer with the same number comes back. `calls` ties the two together: an entry is there
 * from sending until the final value or error, and progress leaves it in place. Downloads and
 * uploads take the same way, but also stop when the device goes offline.
 */
import { endWithPage } from '../end-with-page';
import { FileError, FileErrorCode, TransferError } from './errors';
import type { FileProgress, FileStore } from './types';
import type { Answer, ErrorRecord, Request } from './messages';

/**
 * `never` lets the resolvers of promises of different types lie in one map.
 */
interface Call {
  resolve: (value: never) => void;
  reject: (error: unknown) => void;
  progress?: FileProgress;
}

/** The files of the device. A worker reads and writes them, so that the page doesn't have to handle their content. */
export function workerFileStore(): FileStore & { dispose(): void } {
  const worker = new Worker(new URL('../workers/file.worker', import.meta.url), { type: 'module' });
  endWithPage(worker);
  const calls = new Map<number, Call>();
  // asks the browser to keep the data; otherwise it may delete them when the device is full
  void navigator.storage.persist();
  let next = 0;

  worker.onmessage = ({ data }: MessageEvent<Answer>) => {
    const call = calls.get(data.id);
    if ('progress' in data) return call?.progress?.(...data.progress);
    calls.delete(data.id);
    if ('error' in data) call?.reject(revive(data.error));
    else call?.resolve(data.value as never);
  };
  // Such an error names no operation, so all that are waiting fail with it. Answers that still
  // come find no entry and are ignored.
  worker.onerror = (event) => {
    calls.forEach((call) => call.reject(new FileError(FileErrorCode.NOT_READABLE, event.message)));
    calls.clear();
  };

  const send = (request: Request): void => worker.postMessage(request);
  const run = <T>(name: keyof FileStore, args: unknown[], progress?: FileProgress, abort?: AbortSignal): Promise<T> => {
    const id = next++;
    // Only asks the worker to stop; the promise stays open until the worker answers.
    const stop = (): void => send({ id, abort: true });
    return new Promise<T>((resolve, reject) => {
      calls.set(id, { resolve, reject, progress });
      send({ id, name, args });
      // A signal that is already aborted sends no event. The request goes first, so that the
      // worker gets the number before it is told to stop it.
      if (abort?.aborted) stop();
      abort?.addEventListener('abort', stop);
    }).finally(() => abort?.removeEventListener('abort', stop));
  };

  /** Stops when the device goes offline. The browser itself may need minutes to notice that for a running request. */
  const transfer = async <T>(
    name: 'download' | 'upload',
    args: unknown[],
    progress?: FileProgress,
    abort?: AbortSignal,
  ): Promise<T> => {
    const offline = new AbortController();
    const stop = (): void => offline.abort();
    addEventListener('offline', stop);
    try {
      // `await` keeps the listener until the transfer has ended; without it, `finally` would run
      // at once.
      return await run(name, args, progress, abort ? AbortSignal.any([abort, offline.signal]) : offline.signal);
    } finally {
      removeEventListener('offline', stop);
    }
  };

  // Callbacks and signals can't be sent to a worker, so they are left out of the arguments.
  return {
    stat: (path) => run('stat', [path]),
    list: (path) => run('list', [path]),
    size: (path) => run('size', [path]),
    makeFolder: (path) => run('makeFolder', [path]),
    read: (path) => run('read', [path]),
    write: (path, data, append, progress) => run('write', [path, data, append], progress),
    move: (from, to) => run('move', [from, to]),
    replace: (from, to) => run('replace', [from, to]),
    copy: (from, to) => run('copy', [from, to]),
    delete: (path) => run('delete', [path]),
    freeSpace: () => run('freeSpace', []),
    unzip: (zip, folder, progress, options = {}) => run('unzip', [zip, folder, options], progress),
    download: (url, path, progress, abort) => transfer('download', [url, path], progress, abort),
    upload: (url, file, progress, abort) => transfer('upload', [url, file], progress, abort),
    dispose: () => worker.terminate(),
  };
}

/**
 * The key of the record, `file` or `transfer`, decides the class.
 */
function revive(record: ErrorRecord): Error {
  if ('file' in record) return new FileError(record.file.code, record.file.message);
  const { code, source, message, exception, status } = record.transfer;
  return new TransferError(code, source, message, exception, status);
}
