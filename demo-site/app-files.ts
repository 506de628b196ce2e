import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { pipeline } from 'node:stream/promises';

const TYPES: Record<string, string> = {
  '.css': 'text/css', '.html': 'text/html', '.js': 'text/javascript', '.json': 'application/json', '.txt': 'text/plain',
  '.mp3': 'audio/mpeg', '.png': 'image/png', '.svg': 'image/svg+xml', '.ttf': 'font/ttf', '.woff2': 'font/woff2',
  '.wasm': 'application/wasm', '.webmanifest': 'application/manifest+json',
};

/** Files whose names change with their content. */
const HASHED = /-[A-Z\d]{8}\.(?:js|css)$/;

const POLICY = /http-equiv="Content-Security-Policy" content="([^"]+)"/;

/** Below this path lie the device's own files: what the app doesn't have doesn't exist. */
const LOCAL_PATH = '/_local/';
const GALLERY_PATH = '/gallery/';

/**
 * The file of the built app that answers a path. Paths of pages get the start page.
 *
 * @param app Folder with the app; the gallery of its elements lies beside it, if it was built.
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

export async function sendFile(file: string | undefined, request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (!file) return void response.writeHead(404).end();

  response.setHeader('Content-Type', TYPES[extname(file)] ?? 'application/octet-stream');
  response.setHeader('Content-Length', statSync(file).size);
  response.setHeader('Cache-Control', HASHED.test(file) ? 'max-age=31536000, immutable' : 'no-cache');
  response.setHeader('Permissions-Policy', 'unload=*'); // many packages save at that event only, which browsers are giving up
  response.setHeader('Content-Security-Policy', getPolicy(file));
  if (request.method === 'HEAD') response.end();
  else await pipeline(createReadStream(file), response);
}

/**
 * What the page says itself, and who may frame it, which only a header can say: else a stored page could, and lead the
 * user's taps.
 */
function getPolicy(file: string): string {
  const [, policy] = (extname(file) === '.html' && POLICY.exec(readFileSync(file, 'utf8'))) || [];
  return [policy, "frame-ancestors 'self'"].filter((part) => part).join('; ');
}
