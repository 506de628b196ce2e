import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { localContentHost } from '../tools/content-host';
import { APP_PORT } from '../tools/ports.mjs';
import { findAppFile, sendFile } from './app-files';
import { DemoSite } from './site';

export interface DemoServer {
  /** Address of the app. */
  url: string;
  site: DemoSite;
  server: Server;
}

/** Origin of the development server. The app there can show pages of the site as well. */
const DEVELOPMENT_ORIGIN = `http://localhost:${APP_PORT}`;

/**
 * Starts a demo site at "127.0.0.1" and the app at "localhost", so that they have different origins. Stored pages have
 * the origins "*.content.localhost".
 *
 * @param app Folder of the built app.
 */
export async function startServer({ port = 0, app }: { port?: number; app?: string } = {}): Promise<DemoServer> {
  const site = new DemoSite();
  const answerAsContentHost = localContentHost();
  const server = createServer(async (request, response) => {
    try {
      if (answerAsContentHost(request, response)) return;
      if (request.headers.host?.startsWith('localhost'))
        await sendFile(findAppFile(app, request.url!), request, response);
      else await answerAsSite(site, request, response);
    } catch (error) {
      const hasGone = response.destroyed;
      if (!hasGone && !site.offline) console.error(error);
      response.destroy();
    }
  });
  await new Promise<void>((done) => server.listen(port, '127.0.0.1', done));

  const address = server.address() as AddressInfo;
  const url = `http://localhost:${address.port}`;
  site.url = `http://127.0.0.1:${address.port}`;
  site.appOrigins = [url, DEVELOPMENT_ORIGIN];
  return { url, site, server };
}

async function answerAsSite(site: DemoSite, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const hasBody = request.method === 'POST';
  const answer = await site.fetch(
    new Request(site.url + request.url, {
      method: request.method,
      headers: request.headers as Record<string, string>,
      body: hasBody ? new Uint8Array(await buffer(request)) : undefined,
    }),
  );

  answer.headers.forEach((value, name) => response.setHeader(name, value));
  response.writeHead(answer.status);
  if (answer.body) await pipeline(Readable.fromWeb(answer.body as Parameters<typeof Readable.fromWeb>[0]), response);
  else response.end();
}
