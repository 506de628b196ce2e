/*
 * Runs a real nginx on a free local port and tells from its log which paths were requested.
 * `start` ends the process of before, writes a certificate and an adapted configuration into the
 * folder, and returns once the port takes connections. The port and the log outlive a restart, so
 * a test can change the configuration and go on with the same address and the same list of paths.
 */
import { execFileSync, spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { NGINX } from '../tools/nginx.mjs';
import { findFreePort } from '../tools/ports.mjs';

/** Runs nginx with the configuration that schools use (docs/nginx.conf). It serves the files in `<folder>/app`. */
export class Nginx {
  /** The port at which "https://app.school.example" can be reached. */
  port = 0;
  /**
   * Number of lines at the start of the log that `paths` skips. nginx appends to the log, so the
   * number stays valid after a restart.
   */
  private forgotten = 0;
  private stopRunning?: () => Promise<unknown>;

  constructor(private readonly folder: string) {}

  /** @param change Changes the configuration, for tests with a mistake in it or with a broken connection. */
  async start(change = (configuration: string) => configuration): Promise<void> {
    // The former process has to be gone, as it holds the port that is used again.
    await this.stop();
    // Looks for a port at the first start only.
    this.port ||= await findFreePort();
    const [key, certificate] = this.makeCertificate();
    mkdirSync(join(this.folder, 'logs'), { recursive: true });
    // `change` sees the text as it is in the docs, before any path or port is replaced. What it
    // adds is therefore adapted too. Port 80 becomes a socket file, so no low port is needed.
    const configuration = change(readFileSync('docs/nginx.conf', 'utf8'))
      .replaceAll('/srv/kestro', this.folder)
      .replaceAll(/\/etc\/ssl\/\S+\.key/g, key)
      .replaceAll(/\/etc\/ssl\/\S+\.pem/g, certificate)
      .replaceAll('listen 443', `listen 127.0.0.1:${this.port}`)
      .replaceAll('listen 80;', `listen unix:${this.folder}/http;`)
      .replace('access_log off;', ''); // `paths` has them all
    // Without these lines, nginx would use the folders set when it was built, which an ordinary
    // user often cannot write to.
    const temporary = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi'].map(
      (name) => `${name}_temp_path ${this.folder}/${name};`,
    );
    // nginx stays a single process in the foreground, so killing the child ends all of it, and its
    // exit means that the port is free.
    writeFileSync(
      join(this.folder, 'nginx.conf'),
      `daemon off; master_process off; pid nginx.pid; events {}
http { include /etc/nginx/mime.types; ${temporary.join(' ')} log_format path $request_uri; access_log logs/paths path;
${configuration} }`,
    );

    const running = spawn(NGINX, ['-p', this.folder, '-c', 'nginx.conf', '-e', 'stderr'], { stdio: 'inherit' });
    // Listens from the beginning, so `stop` also returns if nginx ended by itself earlier.
    const hasEnded = new Promise((done) => running.once('exit', done));
    this.stopRunning = () => (running.kill(), hasEnded);
    await this.waitForAnswer();
  }

  async stop(): Promise<void> {
    await this.stopRunning?.();
    this.stopRunning = undefined;
  }

  /**
   * Makes the pair once for each folder. Later starts find the key and use the same certificate.
   */
  private makeCertificate(): [key: string, certificate: string] {
    const [key, certificate] = [join(this.folder, 'key.pem'), join(this.folder, 'certificate.pem')];
    const options = [
      '-x509',
      '-nodes',
      '-newkey',
      'rsa:2048',
      '-subj',
      '/CN=app.school.example',
      '-keyout',
      key,
      '-out',
      certificate,
    ];
    if (!existsSync(key)) execFileSync('openssl', ['req', ...options], { stdio: 'ignore' });
    return [key, certificate];
  }

  private async waitForAnswer(): Promise<void> {
    // With a pause of 100 ms after each refusal, 100 tries give nginx about ten seconds.
    for (let tries = 100; tries; tries--) {
      const socket = connect(this.port, '127.0.0.1');
      // A refused connection counts as "not yet". Without the listener for errors, it would end
      // the test process.
      const hasAnswered = await new Promise((done) =>
        socket.once('connect', () => done(true)).once('error', () => done(false)),
      );
      socket.destroy();
      if (hasAnswered) return;
      await wait(100);
    }
    throw new Error('nginx does not start');
  }

  /** All paths that were requested since the last call of `forgetPaths`. */
  get paths(): string[] {
    // With 5 lines in the log and 3 forgotten, the last 2 are returned.
    return this.readLog().slice(this.forgotten);
  }

  forgetPaths(): void {
    this.forgotten = this.readLog().length;
  }

  private readLog(): string[] {
    // Each line ends with a line break, so "/a\n/b\n" splits into "/a", "/b" and an empty rest,
    // which is cut off. Throws if nginx has not yet created the log.
    return readFileSync(join(this.folder, 'logs/paths'), 'utf8').split('\n').slice(0, -1);
  }
}
