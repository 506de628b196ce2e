import { once } from 'node:events';
import { createServer } from 'node:net';
import { env, exit } from 'node:process';

/** Port of the development server. That of the demo site is higher by 100. */
export const APP_PORT = Number(env.PORT ?? 4200);
export const SITE_PORT = APP_PORT + 100;

/**
 * Ends the program with a message if one of these ports is in use.
 *
 * @param {Record<string, number>} ports Ports by host.
 */
export async function requirePorts(ports) {
  for (const [host, port] of Object.entries(ports)) {
    const server = createServer().listen(port, host);
    try {
      await once(server, 'listening');
    } catch {
      const other = `the environment variable PORT set to another number, such as ${APP_PORT + 1000}`;
      console.error(`Port ${port} is taken, perhaps by another copy. Both can run with ${other}.`);
      exit(1);
    }
    server.close();
    await once(server, 'close');
  }
}

/** @returns {Promise<number>} A port that no other program uses. */
export async function findFreePort() {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address());
  server.close();
  await once(server, 'close');
  return port;
}
