import { nameForPeople } from '@/device/files/name-for-people';

/** Answers a request with a file, or with the part of it that is requested. */
export async function serveFile(file: Blob | undefined, request: Request): Promise<Response> {
  if (!file) return new Response(null, { status: 404 });

  // Only plain texts get a character set: they can't declare one, as pages do, also older ones. The answer must not be
  // cached, as a file that is downloaded again has the same address.
  const charset = file.type === 'text/plain' && (await isUTF8(file)) ? ';charset=utf-8' : '';
  const headers = new Headers({
    'Content-Type': file.type + charset || 'application/octet-stream',
    'Accept-Ranges': 'bytes',
    'Cache-Control': 'no-cache',
    'Permissions-Policy': 'unload=*',
  });
  // the name that the file gets if the user saves it from the browser's viewer
  const name = encodeURIComponent(nameForPeople(request.url)).replace(
    /['()*]/g,
    (character) => `%${character.charCodeAt(0).toString(16)}`,
  );
  headers.set('Content-Disposition', `inline; filename*=UTF-8''${name}`);
  const range = parseRange(request.headers.get('Range'), file.size);
  if (!range) {
    headers.set('Content-Length', String(file.size));
    return new Response(file, { headers });
  }
  const [start, end] = range;
  if (start > end) return new Response(null, { status: 416, headers: { 'Content-Range': `bytes */${file.size}` } });
  headers.set('Content-Range', `bytes ${start}-${end}/${file.size}`);
  headers.set('Content-Length', String(end - start + 1));
  return new Response(file.slice(start, end + 1), { status: 206, headers });
}

/** Whether a text is written as most are now. Its beginning tells. */
async function isUTF8(text: Blob): Promise<boolean> {
  try {
    const beginning = await text.slice(0, 65536).arrayBuffer();
    // its last letter may be cut in two
    new TextDecoder('utf-8', { fatal: true }).decode(beginning, { stream: text.size > beginning.byteLength });
    return true;
  } catch {
    return false;
  }
}

/**
 * Reads the first and last byte of a requested range. If several ranges are requested, the whole file is sent, which is
 * allowed.
 */
function parseRange(header: string | null, size: number): [start: number, end: number] | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!first && !last) return undefined;
  if (!first) return [Math.max(size - Number(last), 0), size - 1];
  return [Number(first), last ? Math.min(Number(last), size - 1) : size - 1];
}
