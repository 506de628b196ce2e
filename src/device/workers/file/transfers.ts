import { TransferError, TransferErrorCode } from '@/device/files/errors';
import { typeOfAnswer } from '@/device/files/type-of-answer';
import type { DownloadedFile, FileUpload } from '@/device/files/types';
import type { Task } from '@/device/files/messages';
import { writeFile } from './contents';
import { readFile } from './folders';
import { readPieces } from './pieces';

/** If no data arrive for this time, in milliseconds, the connection counts as lost. */
const SILENCE = 60000;

/** The same after an upload. The site has to store the file, and may check it for viruses, before it answers. */
const SILENCE_AFTER_UPLOAD = 240000;

/**
 * Largest size of a download whose size the server has not announced correctly, in bytes. Otherwise, a picture in
 * somebody's text could refer to an endless file that fills the device.
 */
const LARGEST_SURPRISE = 500_000_000;

export async function download(url: string, path: string, task: Task): Promise<DownloadedFile> {
  return transfer(url, task, async (signal, heard) => {
    // prevents the browser from keeping a second copy of the file
    const response = await fetch(url, { signal, cache: 'no-store' });
    const { ok, status, body } = response;
    if (!ok || !body) throw refused(url, status);

    const type = typeOfAnswer(url, response);
    const total = Number(response.headers.get('Content-Length')) || undefined;
    return writeFile(path, async (write) => {
      let size = 0;
      await readPieces(body, (piece) => {
        heard();
        size += piece.length;
        if (size > Math.max(total ?? 0, LARGEST_SURPRISE))
          throw new TransferError(TransferErrorCode.FILE, url, 'The file doesn’t end.');
        write(piece);
        // if the server has compressed the file, its size here is larger than what was announced
        task.progress(size, total && size <= total ? total : undefined);
      });
      return { size, type };
    });
  });
}

export async function upload(url: string, file: FileUpload, task: Task): Promise<string> {
  const form = new FormData();
  const content = await readFile(file.path);
  for (const [name, value] of Object.entries(file.fields ?? {})) form.append(name, value);
  form.append(file.field, content.slice(0, content.size, file.type ?? content.type), file.name);

  return transfer(
    url,
    task,
    (signal, heard) =>
      new Promise((resolve, reject) => {
        // `fetch` doesn't report the progress of an upload
        const request = new XMLHttpRequest();
        request.upload.onprogress = ({ loaded, total }) => {
          heard();
          task.progress(loaded, total);
        };
        request.upload.onload = () => heard(SILENCE_AFTER_UPLOAD);
        request.onprogress = () => heard();
        request.onload = () =>
          request.status < 400 ? resolve(request.responseText) : reject(refused(url, request.status));
        request.onerror = () => reject(new Error('Network error'));
        request.onabort = () => reject(new Error('Aborted'));
        request.open('POST', url);
        request.send(form);
        signal.addEventListener('abort', () => request.abort());
        if (signal.aborted) request.abort();
      }),
  );
}

/**
 * Runs a download or upload until it is complete, is stopped, or receives no more data. If it fails, says why.
 *
 * @param work Must call `heard` whenever data have been sent or received. The argument is how long the next data may
 * take, if that is longer than usual.
 */
async function transfer<T>(
  url: string,
  task: Task,
  work: (signal: AbortSignal, heard: (patience?: number) => void) => Promise<T>,
): Promise<T> {
  const stopped = new AbortController();
  const stop = (): void => stopped.abort();
  let silence = setTimeout(stop, SILENCE);
  const heard = (patience = SILENCE): void => {
    clearTimeout(silence);
    silence = setTimeout(stop, patience);
  };
  task.signal.addEventListener('abort', stop);
  if (task.signal.aborted) stop();
  try {
    return await work(stopped.signal, heard);
  } catch (error) {
    throw explain(url, error as Error, task.signal.aborted);
  } finally {
    clearTimeout(silence);
    task.signal.removeEventListener('abort', stop);
    // stops the download if writing has failed, for example because the disk is full
    stop();
  }
}

function refused(url: string, status: number): TransferError {
  return new TransferError(TransferErrorCode.FILE, url, 'The server refused the transfer.', `HTTP ${status}`, status);
}

function explain(url: string, error: Error, isStopped: boolean): Error {
  if (error instanceof TransferError) return error;
  if (error.name === 'QuotaExceededError') {
    return new TransferError(
      TransferErrorCode.FILE,
      url,
      'The device has no room for this file.',
      `EDQUOT: ${error.message}`,
    );
  }
  // Without a network, the app tries again later. If the server has ended the connection, trying again would not help.
  if (isStopped || !navigator.onLine)
    return new TransferError(TransferErrorCode.ABORTED, url, 'The transfer was stopped.', error.message);
  if (!URL.canParse(url, location.href))
    return new TransferError(TransferErrorCode.INVALID_URL, url, 'This is no address.', error.message);
  return new TransferError(TransferErrorCode.CONNECTION, url, 'The connection broke.', error.message);
}
