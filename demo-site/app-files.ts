import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { pipeline } from 'node:stream/promises';

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.txt': 'text/plain',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
};

/** Files with a hash of their content in their names. They never change. */
const HASHED = /-[A-Z\d]{8}\.(?:js|css)$/;

const POLICY = /http-equiv="Content-Security-Policy" content="([^"]+)"/;

/**
 * Path of the files that are stored on the device. If a request for one of them arrives here, the file doesn't exist.
 */
const LOCAL_PATH = '/_local/';
const GALLERY_PATH = '/gallery/';

/**
 * Finds the file of the built app for a path. Paths of pages lead to the start page.
 *
 * @param app Folder of the built app. If the gallery was built, its folder is next to it.
 */
export function findAppFile(app: string | undefined, address: string): string | undefined {
  const path = decodeURIComponent(new URL(address, 'http://localhost').pathname);
  if (!app || path.startsWith(LOCAL_PATH)) return undefined;

  const isGallery = path.startsWith(GALLERY_PATH);
  const folder = isGallery ? `${app}-gallery` : app;
  const file = join(folder, normalize(isGallery ? path.slice(GALLERY_PATH.length - 1) : path));
  if (existsSync(file) && statSync(file).isFile()) return file;

  const startPage = join(folder, 'index.html');
  return extname(path) || !existsSync(startPage) ? undefined : startPage;
}

export async function sendFile(
  file: string | undefined,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (!file) return void response.writeHead(404).end();

  response.setHeader('Content-Type', TYPES[extname(file)] ?? 'application/octet-stream');
  response.setHeader('Content-Length', statSync(file).size);
  response.setHeader('Cache-Control', HASHED.test(file) ? 'max-age=31536000, immutable' : 'no-cache');
  // many packages only save their data at the event "unload", which browsers are about to remove
  response.setHeader('Permissions-Policy', 'unload=*');
  response.setHeader('Content-Security-Policy', getPolicy(file));
  if (request.method === 'HEAD') response.end();
  else await pipeline(createReadStream(file), response);
}

/**
 * The policy from the page itself, and which pages can show it in a frame. Only a header can restrict the latter.
 * Without it, a stored page could show the app in a frame and make the user tap something in it.
 */
function getPolicy(file: string): string {
  const [, policy] = (extname(file) === '.html' && POLICY.exec(readFileSync(file, 'utf8'))) || [];
  return [policy, "frame-ancestors 'self'"].filter((part) => part).join('; ');
}
