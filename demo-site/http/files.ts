/*
 * Answers requests for stored files, where the form of the address decides what the user has to
 * show: a token in the query, an access key in the path, or a session cookie. `authorise` reduces
 * all three forms to a path in the site's storage or throws a refusal, which becomes a 403 with
 * JSON. `send` then gives out the whole file or one range of bytes, and settings of the site can
 * hide the length or break the transfer off.
 */
import { FILE_PATH, KEY_FILE_PATH, TOKEN_FILE_PATH } from '@/protocol';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';
import { sessionUser } from './session';

/** Files of the site itself, which everybody can open. */
const PUBLIC_AREA = '/1/core/';

/** Sends a file. There are three forms of addresses, with different ways to prove that the user can open it. */
export function answerFile(site: DemoSite, request: Request, url: URL): Response {
  const path = decodeURIComponent(url.pathname);
  try {
    const file = site.files.get(authorise(site, request, path, url.searchParams.get('token')));
    if (!file) return new Response('File not found', { status: 404 });

    const headers = {
      'Accept-Ranges': 'bytes',
      'Content-Type': file.content.type,
      'Last-Modified': new Date(file.modified * 1000).toUTCString(),
      ...(url.searchParams.get('forcedownload') === '1' ? { 'Content-Disposition': 'attachment' } : {}),
    };
    return send(file.content, request, headers, site);
  } catch (error) {
    if (!(error instanceof SiteRefusal)) throw error;
    return Response.json(error.toAnswer(), { status: 403 });
  }
}

/** @returns The path of the file in the file storage of the site. */
function authorise(site: DemoSite, request: Request, path: string, token: string | null): string {
  if (path.startsWith(TOKEN_FILE_PATH)) {
    site.accounts.userOfToken(token);
    return path.slice(TOKEN_FILE_PATH.length);
  }
  if (path.startsWith(KEY_FILE_PATH)) {
    // The rest starts with a slash, so the first part is empty: "/abc/1/core/a.png" gives the key
    // "abc" and the path "/1/core/a.png".
    const [, key, ...parts] = path.slice(KEY_FILE_PATH.length).split('/');
    if (site.accessKeys && site.users.some((user) => site.accounts.accessKeyOf(user) === key))
      return `/${parts.join('/')}`;
    throw new SiteRefusal('invalidkey', 'Incorrect key');
  }

  const filePath = path.slice(FILE_PATH.length);
  if (!filePath.startsWith(PUBLIC_AREA) && !sessionUser(site, request))
    throw new SiteRefusal('requireloginerror', 'You are not logged in');
  return filePath;
}

function send(
  content: Blob,
  request: Request,
  headers: Record<string, string>,
  { hidesFileSizes, breaksFiles }: DemoSite,
): Response {
  const body = (part: Blob) => (request.method === 'HEAD' ? null : breaksFiles ? breakOff(part) : part.stream());
  const size = (part: Blob): Record<string, string> => (hidesFileSizes ? {} : { 'Content-Length': String(part.size) });
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.get('Range') ?? '') ?? [];
  // Also reached for "bytes=-" and for several ranges in one header, which get the whole file.
  if (!from && !to) return new Response(body(content), { headers: { ...headers, ...size(content) } });

  // Without a first number, the second one counts from the end: "bytes=-500" of 2000 bytes starts
  // at 1500, and at 0 if the file is shorter than 500.
  const start = from ? Number(from) : Math.max(content.size - Number(to), 0);
  const end = from && to ? Math.min(Number(to), content.size - 1) : content.size - 1;
  // For example, "bytes=100-" of 100 bytes gives start 100 and end 99.
  if (start > end) return new Response(null, { status: 416, headers: { 'Content-Range': `bytes */${content.size}` } });

  // `end` is the last byte sent, but `slice` stops before its second argument.
  const part = content.slice(start, end + 1, content.type);
  const range = { 'Content-Range': `bytes ${start}-${end}/${content.size}` };
  return new Response(body(part), { status: 206, headers: { ...headers, ...size(part), ...range } });
}

function breakOff(content: Blob): ReadableStream<Uint8Array> {
  return new ReadableStream({
    async start(controller) {
      controller.enqueue(new Uint8Array(await content.slice(0, Math.floor(content.size / 2)).arrayBuffer()));
    },
    // Runs only once the first half has been read. An error raised in `start` would discard the
    // queued bytes.
    pull: (controller) => controller.error(new TypeError('The connection was lost')),
  });
}
