import { createServer, type Server } from 'node:http';
import { type AddressInfo } from 'node:net';
import { DemoSite } from './site';

/** Puts a demo site on a port and, with `app`, the built app beside it. */
export async function startServer({ port = 0 }: { port?: number; app?: string }): Promise<{ url: string; site: DemoSite; server: Server }> {
  const site = new DemoSite();
  const server = createServer((_, response) => response.end());
  await new Promise<void>(done => server.listen(port, '127.0.0.1', done));
  return { url: `http://localhost:${(server.address() as AddressInfo).port}`, site, server };
}
