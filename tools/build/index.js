const path = require('node:path');
const { createBuilder } = require('@angular-devkit/architect');
const { buildApplication } = require('@angular/build');
const root = path.dirname(require.resolve('@angular/build/package.json'));
const m = require(path.join(root, 'src/tools/esbuild/compiler-plugin-options.js'));
const original = m.createCompilerPluginOptions;
m.createCompilerPluginOptions = (...a) => {            // write module scopes, libraries included
  const r = original(...a);
  if (!('includeTestMetadata' in r)) throw new Error('@angular/build changed');
  return { ...r, includeTestMetadata: true };
};

/** Scripts of the start by size: the browser asks for all of them at once, and for the biggest first. */
let startFiles = [];
const preload = async (html) => {
  const links = startFiles.map((name) => `<link rel="modulepreload" href="${name}">`).join('');
  return html.replace(/<link rel="modulepreload"[^>]*>/g, '').replace('</head>', `${links}</head>`);
};

/** What this app's bundles need beyond the stock builder. */
const createPlugin = async () => {
  const { environment } = await import('../environment.mjs'), { checkStartSize, findStartFiles } = await import('../start-size.mjs');
  return { name: 'run-time-templates', setup(build) {
    build.initialOptions.define.ngJitMode = 'true';    // keep the scopes
    build.initialOptions.define.KESTRO_ENVIRONMENT = JSON.stringify(environment('production'));
    build.initialOptions.keepNames = true;             // real class names: scripts find services by them
    build.onEnd(({ metafile }) => {
      if (!metafile) return { errors: [] };
      startFiles = findStartFiles(metafile).sort((a, b) => metafile.outputs[b].bytes - metafile.outputs[a].bytes).map((name) => path.basename(name));
      return { errors: checkStartSize(metafile) };
    });
  } };
};
exports.default = createBuilder(async function* (options, context) {
  (await import('../generate.mjs')).generate(options.watch);
  const o = await context.validateOptions(options, '@angular/build:application');
  yield* buildApplication(o, context, { codePlugins: [await createPlugin()], indexHtmlTransformer: preload });
});
