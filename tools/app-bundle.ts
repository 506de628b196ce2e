// tools/app-bundle.ts: the app in some fifty files in place of a thousand, for the development server. They are made anew when the page
// is loaded after an edit; what has not changed stays compiled.
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, dirname, extname, join, relative, resolve } from 'node:path';
import { type BuildContext, context, type Loader, type OnLoadResult, type Plugin as BundlerPlugin, transform } from 'esbuild';
import { compile } from 'sass';
import type { Plugin } from 'vite';
import { angularJit, source } from './angular-jit';

const FOLDER = '/_app/';
const TYPES: Record<string, string> = { '.js': 'text/javascript; charset=utf-8', '.css': 'text/css; charset=utf-8', '.map': 'application/json' };
const options = { target: 'es2022', supported: { 'async-await': false },
  tsconfigRaw: { compilerOptions: { experimentalDecorators: true, useDefineForClassFields: false } } } as const;

/** Serves the app that starts with this file of the sources. */
export function appBundle(main: string, define: Record<string, string>): Plugin {
  let files = new Map<string, Uint8Array>(), isOld = true, building: Promise<void> | undefined, builder: Promise<BuildContext> | undefined;

  const build = async (): Promise<void> => {
    const workers = readdirSync(source, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.worker.ts'));
    builder ??= context({
      ...options, define, bundle: true, splitting: true, format: 'esm', keepNames: true, mainFields: ['browser', 'module', 'main'],
      entryPoints: [{ in: 'start', out: 'main' }, { in: `${source}theme/global.scss`, out: 'styles' },
        ...workers.map((name) => ({ in: source + name, out: basename(name, '.ts') }))],
      // A dot before the digest: the device keeps only what has a dash there.
      outdir: join(source, FOLDER), chunkNames: '[name].[hash]', write: false, sourcemap: true, logLevel: 'error', external: ['/assets/*'],
      plugins: [sources(`import 'zone.js';\nimport './${main}';`)],
    });
    isOld = false;
    try {
      const { outputFiles } = await (await builder).rebuild();
      files = new Map(outputFiles!.map(({ path, contents }) => [FOLDER + relative(join(source, FOLDER), path), contents]));
    } catch (error) {
      isOld = true;
      if (!files.size) throw error; // else the last good version goes on: the terminal tells what is wrong
    }
  };

  return {
    name: 'app-bundle',
    configureServer(server) {
      server.watcher.on('all', () => { isOld = true; });
      server.middlewares.use((request, response, next) => {
        const path = request.url!.split('?')[0]!;
        if (!path.startsWith(FOLDER)) return next();
        if (isOld && path === `${FOLDER}main.js`) building ??= build().finally(() => { building = undefined; });
        Promise.resolve(building).then(() => {
          const content = files.get(path), isChunk = /\.[A-Z\d]{8}\.js$/.test(path);
          response.writeHead(content ? 200 : 404, {
            'Content-Type': TYPES[extname(path)] ?? 'text/plain', 'Cache-Control': isChunk ? 'max-age=31536000, immutable' : 'no-cache',
          }).end(content);
        }).catch(next);
      });
    },
    transformIndexHtml: () => [
      { tag: 'link', attrs: { rel: 'stylesheet', href: `${FOLDER}styles.css` }, injectTo: 'head' },
      { tag: 'script', attrs: { type: 'module', src: `${FOLDER}main.js` }, injectTo: 'body' },
    ],
  };
}

/** Reads the app's sources. A file that is half-written or missing throws when it is needed, and leaves the rest of the app alone. */
function sources(start: string): BundlerPlugin {
  const angular = angularJit().transform, known = new Map<string, { time: number; result: Promise<OnLoadResult> }>();
  const throwing = (error: unknown): OnLoadResult => ({ contents: `throw new Error(${JSON.stringify(String(error))}); export {};`, loader: 'js' });

  const read = async (path: string): Promise<OnLoadResult> => {
    let contents = readFileSync(path, 'utf8'), loader: Loader = 'ts';
    contents = contents.replace(/new URL\('[^']*?([\w-]+\.worker)', import\.meta\.url\)/g, `new URL('${FOLDER}$1.js', location.origin)`);
    if (angular.filter.code.test(contents)) {
      const { code, map } = angular.handler(contents, path);
      contents = `${code}\n//# sourceMappingURL=data:application/json;base64,${Buffer.from(JSON.stringify(map)).toString('base64')}`;
      loader = 'js';
    } else await transform(contents, { ...options, loader, logLevel: 'silent' }); // tells whether it is whole
    return { contents, loader };
  };

  return { name: 'sources', setup(builder) {
    builder.onResolve({ filter: /^start$/ }, () => ({ path: 'start', namespace: 'start' }));
    builder.onLoad({ filter: /./, namespace: 'start' }, () => ({ contents: start, resolveDir: source }));

    builder.onResolve({ filter: /\?(raw|inline)$/ }, ({ path, resolveDir }) => ({ path: resolve(resolveDir, path.split('?')[0]!), namespace: 'text' }));
    builder.onLoad({ filter: /./, namespace: 'text' }, ({ path }) => {
      try {
        return { contents: path.endsWith('.scss') ? compile(path).css : readFileSync(path, 'utf8'), loader: 'text' };
      } catch (error) { return throwing(error); }
    });
    builder.onLoad({ filter: /global\.scss$/ }, ({ path }) => ({ contents: compile(path).css, loader: 'css', resolveDir: dirname(path) }));

    builder.onResolve({ filter: /^(@\/|\.)/ }, async ({ path, kind, resolveDir, importer, pluginData }) => {
      if (pluginData === 'asked' || !importer.startsWith(source)) return undefined;
      const from = path.startsWith('@/') ? { path: `./${path.slice(2)}`, resolveDir: source } : { path, resolveDir };
      const found = await builder.resolve(from.path, { kind, resolveDir: from.resolveDir, importer, pluginData: 'asked' });
      return found.errors.length ? { path: `"${path}" is missing`, namespace: 'missing' } : found;
    });
    builder.onLoad({ filter: /./, namespace: 'missing' }, ({ path }) => ({ contents: `module.exports = {}; throw new Error(${JSON.stringify(path)})` }));

    builder.onLoad({ filter: /\.ts$/ }, ({ path }) => {
      if (!path.startsWith(source)) return undefined;
      const time = statSync(path).mtimeMs;
      if (known.get(path)?.time !== time) known.set(path, { time, result: read(path).catch(throwing) });
      return known.get(path)!.result;
    });
  } };
}
