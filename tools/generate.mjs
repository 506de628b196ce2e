// Creates the files that are served in addition to the scripts, for the build, the development server and the unit
// tests: service worker, SQLite, web manifest, icons and texts.
import fs from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildSync } from 'esbuild';
import { readEnglishTexts } from './english-texts.mjs';
import { listLicenses } from './licenses.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const src = path.join(root, 'src');
const out = path.join(root, '.generated');
const packages = path.join(root, 'node_modules');
const serviceWorker = 'device/workers/service-worker.ts';

/** @param {string} name @param {Uint8Array} content */
function write(name, content) {
  const file = path.join(out, name);
  // not written again, as another process may be reading the file
  if (fs.existsSync(file) && fs.readFileSync(file).equals(content)) return;
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(file, content);
}

/** Copies files and folders of an npm package. Existing ones are not updated, as the versions of packages are fixed. */
function copy(from, to, names = ['']) {
  for (const name of names) {
    const target = path.join(out, to, name);
    if (!fs.existsSync(target)) fs.cpSync(path.join(packages, from, name), target, { recursive: true });
  }
}

/** Copies large libraries, which the app only loads when a text or an activity needs them. */
function copyLibraries() {
  copy('mathjax', 'assets/lib/mathjax', [
    'MathJax.js',
    'LICENSE',
    'config/TeX-AMS-MML_SVG.js',
    'extensions',
    'jax/element',
    'jax/input/TeX',
    'jax/input/MathML',
    'localization',
    'jax/output/PreviewHTML',
    'jax/output/SVG/jax.js',
    'jax/output/SVG/config.js',
    'jax/output/SVG/autoload',
    'jax/output/SVG/fonts/TeX',
  ]);
  copy('video.js/dist', 'assets/lib/video.js', ['video-js.min.css']);
  copy('h5p-standalone', 'assets/lib/h5p', ['LICENSE']);
  copy('h5p-standalone/dist', 'assets/lib/h5p', ['styles', 'fonts', 'images']);
  copy('h5p-standalone/dist', 'assets/lib/h5p/js', ['frame.bundle.js']);
  copy(
    'ogv/dist',
    'assets/lib/ogv',
    fs.readdirSync(path.join(packages, 'ogv/dist')).filter((name) => /^ogv-.*\.(js|wasm)$/.test(name)),
  );
}

function writeTexts() {
  const texts = Buffer.from(JSON.stringify(readEnglishTexts(src)));
  write('assets/lang/en.json', texts);
  write('assets/english.json', texts); // used when a school has made a mistake in the other file
}

/** Creates the manifest with the name and the icons for the home screen. */
function writeManifest() {
  const { config } = JSON.parse(fs.readFileSync(path.join(src, 'assets/env.json'), 'utf8'));
  const icon = (name, size, purpose) => ({
    src: `/assets/icon/${name}.png`,
    sizes: `${size}x${size}`,
    type: 'image/png',
    purpose,
  });
  write(
    'manifest.webmanifest',
    Buffer.from(
      JSON.stringify({
        name: config.appname,
        id: '/',
        start_url: '/',
        display: 'standalone',
        background_color: '#2b388f',
        icons: [icon('icon-192', 192, 'any'), icon('icon-512', 512, 'any'), icon('icon-full-512', 512, 'maskable')],
      }),
    ),
  );
}

/** The paths of all files below a folder, as they are in the app. */
function filesIn(root, folder) {
  return fs
    .readdirSync(path.join(root, folder), { recursive: true, encoding: 'utf8' })
    .filter((name) => path.extname(name))
    .map((name) => path.posix.join(folder, name.replaceAll(path.sep, '/')));
}

/**
 * Files that are stored on the device even if the app has not used them yet: the pictures of the app, the icons that
 * are named in the source code, and the player for H5P. H5P content is often downloaded long before it is played for
 * the first time. Other icons and fonts are loaded when they are needed.
 */
export function filesToKeep() {
  const player = [out, src]
    .flatMap((root) => filesIn(root, 'assets/lib/h5p'))
    .filter((name) => /\.(html|js|css|svg|gif)$|\/h5p-[^/]*\.woff2$/.test(name));
  const icons = new Set();
  const styles = { s: 'solid', r: 'regular', b: 'brands', '': 'solid' };
  for (const name of fs.readdirSync(src, { recursive: true, encoding: 'utf8' })) {
    if (!/\.(ts|html)$/.test(name) || name.endsWith('.spec.ts')) continue;
    const text = fs.readFileSync(path.join(src, name), 'utf8');
    for (const [, style, icon] of text.matchAll(/\bfa([srb]?)-([a-z\d-]+)/g))
      icons.add(`assets/fonts/font-awesome/${styles[style]}/${icon}.svg`);
    for (const [, icon] of text.matchAll(/(?:name|icon)(?:=|: )["']([a-z-]+)["']/gi)) icons.add(`svg/${icon}.svg`);
    for (const [choice] of text.matchAll(/\[name\]="[^"]+"/g)) {
      // as in [name]="isIOS ? 'chevron-back' : 'arrow-back'"
      for (const [, icon] of choice.matchAll(/'([a-z-]+)'/g)) icons.add(`svg/${icon}.svg`);
    }
  }
  return [...icons]
    .filter((icon) => fs.existsSync(path.join(out, icon)))
    .sort()
    .concat(filesIn(src, 'assets/img'), player);
}

function writeServiceWorker() {
  const { outputFiles } = buildSync({
    entryPoints: [path.join(src, serviceWorker)],
    bundle: true,
    write: false,
    minify: true,
    define: { KESTRO_FILES: JSON.stringify(filesToKeep()) },
    format: 'iife',
    target: 'es2022',
    tsconfig: path.join(src, 'device/workers/tsconfig.json'),
    logLevel: 'warning',
  });
  write('sw.js', outputFiles[0].contents);
}

/** @param {boolean} [watch] */
export function generate(watch) {
  write('sqlite3.wasm', fs.readFileSync(path.join(packages, '@sqlite.org/sqlite-wasm/dist/sqlite3.wasm')));
  copy('ionicons/dist/ionicons/svg', 'svg');
  for (const style of ['solid', 'regular', 'brands'])
    copy(`@fortawesome/fontawesome-free/svgs/${style}`, `assets/fonts/font-awesome/${style}`);
  copyLibraries();
  write('assets/licenses.json', Buffer.from(JSON.stringify(listLicenses(root))));
  writeTexts();
  writeManifest();
  writeServiceWorker();
  if (watch)
    fs.watch(src, { recursive: true }, (_, name) => {
      try {
        if (name && path.basename(name) === 'lang.json') writeTexts();
        if (name && path.dirname(name) === path.dirname(path.normalize(serviceWorker))) writeServiceWorker();
      } catch (error) {
        console.error(String(error));
      } // the file is being edited
    }).unref();
}
