/*
 * Keeps a whole file tree in one map from normalised paths to files, which lives as long as the
 * store that closes over it. Small synchronous helpers look up, add, copy and remove entries, and
 * throw a `FileError` if a path doesn't fit. The returned methods combine these helpers, and as
 * they are async, such errors reach the caller as rejections. Since a folder's value is
 * `undefined`, `has` tells whether a path exists, and `get` only whether it is a file.
 */
import { FileError, FileErrorCode, TransferError, TransferErrorCode } from './errors';
import type { FileStore } from './types';
import { pathParts } from './paths';
import { typeOfAnswer } from './type-of-answer';

/**
 * 8 GiB in bytes. It is a fixed answer that doesn't shrink when files are written, and also the
 * limit for unpacking.
 */
const SPACE = 2 ** 33;

/**
 * Stores files in memory, for tests. Their local URLs can't be loaded.
 *
 * @param request Used instead of `fetch` for downloads and uploads.
 */
export function memoryFileStore(request: typeof fetch = (...args) => fetch(...args)): FileStore {
  /** Files by path. Folders have the value `undefined`. */
  const items = new Map<string, File | undefined>([['', undefined]]);
  const normalise = (path: string): string => pathParts(path).join('/');
  // The slash keeps "ab/c" out of the folder "a". For the root the prefix is empty, so everything
  // matches, and the second condition takes out the root itself. The answer is a new array, so
  // callers may change the map while they go through it.
  const below = (path: string): string[] =>
    [...items.keys()].filter((item) => item.startsWith(path && `${path}/`) && item !== path);
  const fail = (code: FileErrorCode, path: string): never => {
    throw new FileError(code, `${FileErrorCode[code]}: ${path}`);
  };

  // Answers the normalised path, which is an empty string for the root.
  const find = (path: string): string => {
    const found = normalise(path);
    return items.has(found) ? found : fail(FileErrorCode.NOT_FOUND, path);
  };
  const findFolder = (path: string): string =>
    items.get(find(path)) ? fail(FileErrorCode.WRONG_KIND, path) : normalise(path);
  const findFile = (path: string): File => items.get(find(path)) ?? fail(FileErrorCode.WRONG_KIND, path);
  // Makes the parents too: "a/b" sets "a" and then "a/b". Setting a folder that exists changes
  // nothing, but a file in the way is an error.
  const makeFolder = (path: string): void => {
    const parts = pathParts(path);
    parts.forEach((_, index) => {
      const folder = parts.slice(0, index + 1).join('/');
      if (items.get(folder)) fail(FileErrorCode.WRONG_KIND, folder);
      items.set(folder, undefined);
    });
  };
  // Replaces an existing file, but not a folder. Both checks come before the parents are made, so
  // a refused path leaves no folders behind. The root has no last part and is refused as well.
  const put = (path: string, content: BlobPart[], type?: string): void => {
    const parts = pathParts(path);
    const target = parts.join('/');
    const name = parts.pop() ?? fail(FileErrorCode.INVALID_MODIFICATION, path);
    if (items.has(target) && !items.get(target)) fail(FileErrorCode.WRONG_KIND, path);
    makeFolder(parts.join('/'));
    items.set(target, new File(content, name, { type }));
  };
  const remove = (path: string): void => {
    // The root is found as an empty string, which is falsy, so it can't be removed.
    const found = find(path) || fail(FileErrorCode.INVALID_MODIFICATION, path);
    [found, ...below(found)].forEach((item) => items.delete(item));
  };
  const copy = (from: string, to: string): void => {
    const source = find(from);
    const target = normalise(to);
    for (const item of [source, ...below(source)]) {
      const file = items.get(item);
      // Copying "a" to "x" turns "a/b.txt" into "x" + "/b.txt". The source itself leaves an empty
      // rest and becomes the target.
      const place = target + item.slice(source.length);
      if (file) put(place, [file], file.type);
      else makeFolder(place);
    }
  };
  // `fetch` rejects only if there is no answer, so a refusal by the server has to be recognised by
  // its status.
  const transfer = async (url: string, init?: RequestInit): Promise<Response> => {
    const response = await request(url, init).catch((error: Error) => {
      const code = init?.signal?.aborted ? TransferErrorCode.ABORTED : TransferErrorCode.CONNECTION;
      throw new TransferError(code, url, 'The connection broke.', error.message);
    });
    if (!response.ok)
      throw new TransferError(
        TransferErrorCode.FILE,
        url,
        'The server refused the transfer.',
        `HTTP ${response.status}`,
        response.status,
      );
    return response;
  };

  return {
    async stat(path) {
      const file = items.get(find(path));
      return { folder: !file, size: file?.size ?? 0, modified: file?.lastModified ?? 0 };
    },
    async list(path) {
      const folder = findFolder(path);
      // Skips the folder and its slash: in "a", the item "a/b/c" becomes "b/c" and is then
      // dropped, as it lies deeper. The root has no slash to skip.
      const start = folder ? folder.length + 1 : 0;
      return below(folder)
        .map((item) => ({ name: item.slice(start), folder: !items.get(item) }))
        .filter(({ name }) => !name.includes('/'));
    },
    size: async (path) => below(findFolder(path)).reduce((size, item) => size + (items.get(item)?.size ?? 0), 0),
    makeFolder: async (path) => makeFolder(path),
    read: async (path) => findFile(path),
    async write(path, data, append, progress) {
      // `undefined` for a missing file, so appending to it starts a new one. A folder gives
      // `undefined` too, but `put` refuses it.
      const old = items.get(normalise(path));
      const content = new Blob([data]);
      put(path, append && old ? [old, content] : [content], data instanceof Blob ? data.type : undefined);
      progress?.(content.size, content.size);
    },
    async move(from, to) {
      // Has to come first, as the next check would take the same path for a move into itself.
      if (normalise(from) === normalise(to)) return;
      // Refuses to move "a" to "a/b", where removing the source would also delete the new copy.
      // With the slashes, "ab" isn't mistaken for something inside "a".
      if (`${normalise(to)}/`.startsWith(`${find(from)}/`)) fail(FileErrorCode.INVALID_MODIFICATION, to);
      copy(from, to);
      remove(from);
    },
    async replace(from, to) {
      // Fails for a missing source before the target is removed.
      findFolder(from);
      if (items.has(normalise(to))) remove(to);
      copy(from, to);
      remove(from);
    },
    copy: async (from, to) => copy(from, to),
    delete: async (path) => remove(path),
    freeSpace: async () => SPACE,
    async unzip(zip, folder, progress, { only } = {}) {
      const { unpack } = await import('./archive');
      // uses the browser's files directly, as the real app only unpacks archives in a worker
      const content = new Map<string, Blob | undefined>();
      await unpack(
        findFile(zip),
        {
          lanes: 1,
          makeFolder: async (path) => void content.set(path, undefined),
          async open(path) {
            const chunks: BlobPart[] = [];
            return {
              write: (chunk) => void chunks.push(chunk.slice()),
              close: () => void content.set(path, new Blob(chunks)),
            };
          },
        },
        SPACE,
        progress,
        only,
      );
      // Makes the folder even if nothing was unpacked. Other files that it already holds stay.
      makeFolder(folder);
      content.forEach((file, path) => (file ? put(`${folder}/${path}`, [file]) : makeFolder(`${folder}/${path}`)));
    },
    async download(url, path, progress, abort) {
      const response = await transfer(url, { signal: abort });
      const type = typeOfAnswer(url, response);
      // The answer may have begun well and still break off here. Nothing is stored until the
      // content is complete.
      const content = await response.blob().catch((error: Error) => {
        throw new TransferError(TransferErrorCode.CONNECTION, url, 'The connection broke.', error.message);
      });
      put(path, [content], type);
      progress?.(content.size, content.size);
      return { size: content.size, type };
    },
    async upload(url, { path, field, name, type, fields = {} }, progress, abort) {
      const form = new FormData();
      // Looked up before the request, so a missing file fails without contacting the server.
      const file = findFile(path);
      Object.entries(fields).forEach(([key, value]) => form.append(key, value));
      // `slice` over the full length gives the same content with another type and leaves the
      // stored file unchanged.
      form.append(field, file.slice(0, file.size, type ?? file.type), name);
      const response = await transfer(url, { method: 'POST', body: form, signal: abort });
      progress?.(file.size, file.size);
      return response.text();
    },
  };
}
