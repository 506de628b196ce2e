/*
 * Answers the requests of the app in place of a real server. After a delay, answerRequest lets
 * answer apply the simulated faults of the site and choose a handler by path, with pages as the
 * fallback. It then adds the headers that a browser needs to pass the response on to a script from
 * another origin.
 */
import {
  CALL_PATH,
  FILE_PATH,
  fromFormFields,
  KEY_FILE_PATH,
  OPEN_PATH,
  THEME_IMAGE_PATH,
  TOKEN_FILE_PATH,
  TOKEN_PATH,
  UPLOAD_PATH,
} from '@/protocol';
import { answerPage } from '../pages';
import type { DemoSite } from '../site';
import { answerFile } from './files';
import { html, json, readFields } from './messages';
import { answerStyles, answerThemeImage, STYLES_PATH } from './theme';
import { answerToken } from './token';
import { answerUpload } from './upload';

type Answer = (site: DemoSite, request: Request, url: URL) => Response | Promise<Response>;

/** The function that answers requests for each path and everything below it. */
const ANSWERS: [path: string, answer: Answer][] = [
  [
    `${CALL_PATH}/`,
    async (site, request, url) => json(site.call(lastPart(url), fromFormFields(await readFields(request)))),
  ],
  [
    `${OPEN_PATH}/`,
    async (site, request, url) => json(site.callOpen(lastPart(url), fromFormFields(await readFields(request)))),
  ],
  [UPLOAD_PATH, answerUpload],
  [TOKEN_PATH, answerToken],
  [`${TOKEN_FILE_PATH}/`, answerFile],
  [`${KEY_FILE_PATH}/`, answerFile],
  [`${FILE_PATH}/`, answerFile],
  [`${THEME_IMAGE_PATH}/`, answerThemeImage],
  [STYLES_PATH, answerStyles],
];

const HEADERS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Expose-Headers': 'Accept-Ranges, Content-Length, Content-Range, Date',
};

/** Answers a request. Fails if the site is switched to offline. */
export async function answerRequest(site: DemoSite, request: Request): Promise<Response> {
  // The random part is split, half before and half after the work, so requests can overtake each
  // other on the way in and on the way back.
  const jitter = Math.random() * site.jitter;
  await wait(site.delay + jitter / 2);
  // the app has cancelled the request
  request.signal.throwIfAborted();
  if (site.offline) throw new TypeError('Failed to fetch');

  const response = await answer(site, request);
  await wait(jitter / 2);
  if (site.offline) throw new TypeError('Failed to fetch'); // the site was switched to offline during the delay
  // Redirects are returned untouched, because the headers of Response.redirect are immutable and
  // setting one would throw.
  if (response.type === 'opaqueredirect' || (response.status >= 300 && response.status < 400)) return response;
  Object.entries(HEADERS).forEach(([name, value]) => response.headers.set(name, value));
  response.headers.set('Date', new Date(site.now()).toUTCString());
  return response;
}

async function wait(time: number): Promise<void> {
  if (time) await new Promise((done) => setTimeout(done, time));
}

async function answer(site: DemoSite, request: Request): Promise<Response> {
  const url = new URL(request.url);
  // Preflights are answered before the simulated faults, so that those reach the real request.
  if (request.method === 'OPTIONS') return preflight(request);
  // Compared with undefined so that an empty text also counts as rubbish.
  if (site.rubbish !== undefined) return html(site.rubbish, { status: site.rubbishStatus });
  if (site.redirect) return Response.redirect(site.redirect + url.pathname + url.search);
  // A body can be read only once, so the size is measured on a clone and the handler still gets
  // the original.
  if (request.method === 'POST' && (await request.clone().blob()).size > site.largestRequest)
    return html('<h1>Request entity too large</h1>', { status: 413 });

  // The first matching prefix wins, so a longer path must stand before a shorter one that it
  // begins with.
  const found = ANSWERS.find(([path]) => url.pathname.startsWith(path));
  return found ? found[1](site, request, url) : answerPage(site, request, url);
}

function preflight(request: Request): Response {
  return new Response(null, {
    status: 204,
    headers: {
      'Access-Control-Allow-Methods': 'GET, HEAD, POST',
      'Access-Control-Allow-Headers': request.headers.get('Access-Control-Request-Headers') ?? '*',
      'Access-Control-Max-Age': '3600',
    },
  });
}

const lastPart = ({ pathname }: URL): string => decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1));
