import { once } from 'node:events';
import { createServer } from 'node:net';
import { env, exit } from 'node:process';

/** Where the development server is. The demo site lies a hundred above it. */
export const APP_PORT = Number(env.PORT ?? 4200);
export const SITE_PORT = APP_PORT + 100;

/**
 * Ends the program when somebody else has one of these ports.
 *
 * @param {Record<string, number>} ports With their hosts.
 */
export async function requirePorts(ports) {
  for (const [host, port] of Object.entries(ports)) {
    const server = createServer().listen(port, host);
    try {
      await once(server, 'listening');
    } catch {
      console.error(`Port ${port} is taken, perhaps by another copy. Set PORT to another number than ${APP_PORT} to run both.`);
      exit(1);
    }
    server.close();
    await once(server, 'close');
  }
}
