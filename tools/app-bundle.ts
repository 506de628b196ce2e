// Combines the app's files into about fifty, instead of a thousand, for the development server. When the page is loaded
// after a change, only the files that have changed are compiled again.
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, dirname, extname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import {
  type BuildContext,
  type BuildOptions,
  context,
  type OnLoadResult,
  type Plugin as BundlerPlugin,
} from 'esbuild';
import { compile, Logger } from 'sass';
import type { Plugin } from 'vite';
import { angularJit, source } from './angular-jit';

const FOLDER = '/_app/';
const SOURCES = '/_sources/';
const TYPES: Record<string, string> = {
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.map': 'application/json',
};
const WORKER = /new URL\('[^']*?([\w-]+\.worker)', import\.meta\.url\)/g;
const options = {
  target: 'es2022',
  supported: { 'async-await': false },
  tsconfigRaw: { compilerOptions: { experimentalDecorators: true, useDefineForClassFields: false } },
} as const;

/**
 * How many older versions are kept. Pages that are already open still load files of the version with which they were
 * started.
 */
const VERSIONS = 20;

/** Vite plugin that serves the app. */
export function appBundle(main: string, define: Record<string, string>): Plugin {
  const files = new Map<string, { contents: Uint8Array; version: number }>();
  let version = 0;
  let isOld = true;
  let building: Promise<void> | undefined;
  let builder: Promise<BuildContext> | undefined;

  const build = async (): Promise<void> => {
    builder ??= context(bundle(main, define));
    isOld = false;
    try {
      const { outputFiles } = await (await builder).rebuild();
      version++;
      for (const { path, contents } of outputFiles!)
        files.set(FOLDER + relative(join(source, FOLDER), path), { contents, version });
      for (const [path, file] of files) if (file.version <= version - VERSIONS) files.delete(path);
    } catch {
      // the last version that could be built is still served, and the terminal shows the errors
      isOld = true;
    }
  };
  const update = (): Promise<void> | undefined =>
    isOld
      ? (building ??= build().finally(() => {
          building = undefined;
        }))
      : building;

  return {
    name: 'app-bundle',
    configureServer(server) {
      void update();
      server.watcher.on('all', () => {
        isOld = true;
      });
      server.middlewares.use((request, response, next) => {
        const path = request.url!.split('?')[0];
        if (path.startsWith(SOURCES)) return void response.end(readSource(path.slice(SOURCES.length)));
        if (!path.startsWith(FOLDER)) return next();
        const file = files.get(path);
        const isChunk = /\.[A-Z\d]{8}\.js$/.test(path);
        response
          .writeHead(file ? 200 : 404, {
            'Content-Type': TYPES[extname(path)] ?? 'text/plain',
            'Cache-Control': isChunk ? 'max-age=31536000, immutable' : 'no-cache',
          })
          .end(file?.contents);
      });
    },
    // Runs after Vite and removes the script that Vite has added to the page. That script would cover the app with
    // messages about errors that don't concern it.
    transformIndexHtml: {
      order: 'post',
      async handler(html) {
        await update();
        return html
          .replace(/<script.*@vite\/client.*<\/script>/, `<link rel="stylesheet" href="${FOLDER}styles.css">`)
          .replace(
            '</body>',
            ['first', 'main'].map((name) => `<script type="module" src="${FOLDER}${name}.js"></script>`).join('') +
              '</body>',
          );
      },
    },
  };
}

/** The source code of a file, for the developer tools of the browser. */
function readSource(name: string): string {
  const file = resolve(source, name);
  return file.startsWith(source) && file.endsWith('.ts') && existsSync(file) ? readFileSync(file, 'utf8') : '';
}

function bundle(main: string, define: Record<string, string>): BuildOptions {
  const workers = readdirSync(source, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.worker.ts'),
  );
  return {
    ...options,
    define,
    bundle: true,
    splitting: true,
    format: 'esm',
    keepNames: true,
    write: false,
    logLevel: 'error',
    alias: { '@': source.slice(0, -1) },
    mainFields: ['browser', 'module', 'main'],
    conditions: ['module', 'style'],
    external: ['/assets/*'],
    entryPoints: [
      { in: 'start:first', out: 'first' },
      { in: 'start:main', out: 'main' },
      { in: `${source}theme/global.scss`, out: 'styles' },
      ...workers.map((name) => ({ in: source + name, out: basename(name, '.ts') })),
    ],
    // there must be no dash before the hash, as the service worker stores files with such names on the device
    outdir: join(source, FOLDER),
    chunkNames: '[name].[hash]',
    sourcemap: true,
    sourcesContent: false,
    sourceRoot: `${SOURCES}_/`,
    plugins: [sources({ first: "import '@angular/compiler'; import 'zone.js';", main: `import './${main}';` })],
  };
}

/** Reads the files of the app. */
function sources(starts: Record<string, string>): BundlerPlugin {
  const known = new Map<string, { times: Map<string, number>; result: Promise<OnLoadResult> }>();
  const timeOf = (file: string): number => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;

  /** Reads a file again only if it has changed, or one of the files that it includes. */
  const remember = (path: string, read: (files: string[]) => Promise<OnLoadResult>): Promise<OnLoadResult> => {
    const before = known.get(path);
    if (before && [...before.times].every(([file, time]) => timeOf(file) === time)) return before.result;
    const files = [path];
    const times = new Map([[path, timeOf(path)]]);
    const result = read(files);
    for (const file of files) times.set(file, timeOf(file));
    known.set(path, { times, result });
    return result;
  };

  return {
    name: 'sources',
    setup(builder) {
      builder.onResolve({ filter: /^start:/ }, ({ path }) => ({ path: path.slice(6), namespace: 'start' }));
      builder.onLoad({ filter: /./, namespace: 'start' }, ({ path }) => ({
        contents: starts[path],
        resolveDir: source,
      }));

      builder.onResolve({ filter: /\?(raw|inline)$/ }, ({ path, resolveDir }) => ({
        path: resolve(resolveDir, path.split('?')[0]),
        namespace: 'text',
      }));
      builder.onLoad({ filter: /./, namespace: 'text' }, ({ path }) =>
        remember(path, async (files) => ({
          contents: path.endsWith('.scss') ? compileStyles(path, files) : readFileSync(path, 'utf8'),
          loader: 'text',
        })),
      );
      builder.onLoad({ filter: /\.scss$/ }, ({ path }) =>
        remember(path, async (files) => ({
          contents: compileStyles(path, files),
          loader: 'css',
          resolveDir: dirname(path),
        })),
      );
      builder.onLoad({ filter: /\.ts$/ }, ({ path }) =>
        path.startsWith(source) ? remember(path, () => compileScript(path)) : undefined,
      );
    },
  };
}

function compileStyles(path: string, files: string[]): string {
  const { css, loadedUrls } = compile(path, { logger: Logger.silent });
  files.push(...loadedUrls.map((url) => fileURLToPath(url)));
  return css;
}

async function compileScript(path: string): Promise<OnLoadResult> {
  const { filter, handler } = angularJit().transform;
  const text = readFileSync(path, 'utf8').replace(WORKER, `new URL('${FOLDER}$1.js', location.origin)`);
  if (!filter.code.test(text)) return { contents: text, loader: 'ts' };
  const { code, map } = handler(text, path);
  const mapUrl = `data:application/json;base64,${Buffer.from(JSON.stringify(map)).toString('base64')}`;
  return { contents: `${code}\n//# sourceMappingURL=${mapUrl}`, loader: 'js' };
}
