const path = require('node:path');
const { createBuilder } = require('@angular-devkit/architect');
const { buildApplication } = require('@angular/build');
const root = path.dirname(require.resolve('@angular/build/package.json'));
const compilerOptions = require(path.join(root, 'src/tools/esbuild/compiler-plugin-options.js'));

const APP = 'src/main.ts';

// Writes the scopes of modules, those of libraries included: templates of sites need them.
const createOptions = compilerOptions.createCompilerPluginOptions;
compilerOptions.createCompilerPluginOptions = (...args) => {
  const options = createOptions(...args);
  if (!('includeTestMetadata' in options)) throw new Error('@angular/build changed');
  return { ...options, includeTestMetadata: true };
};

/** What the bundler tells of the app, once it is built. */
let app;

/** What this app's bundles need beyond the stock builder. */
const createPlugin = async (isApp) => {
  const { environment } = await import('../environment.mjs');
  const { checkStartSize } = await import('../start-size.mjs');
  return {
    name: 'run-time-templates',
    setup(build) {
      const { define } = build.initialOptions;
      define.ngJitMode = 'true'; // keep the scopes
      // the app has it from its page, which is new with each build: a script with it in would be, too
      if (!isApp) define.KESTRO_ENVIRONMENT = JSON.stringify(environment('production'));
      build.initialOptions.minifyIdentifiers = false; // what scripts import of each other keeps its name from build to build
      build.initialOptions.keepNames = true; // real class names: scripts find services by them
      build.onEnd(({ metafile }) => {
        if (!metafile) return { errors: [] };
        if (metafile.inputs[APP]) app = metafile;
        return { errors: checkStartSize(metafile) };
      });
    },
  };
};

exports.default = createBuilder(async function* (options, context) {
  (await import('../generate.mjs')).generate(options.watch);
  const { joinScripts } = await import('./join-scripts.mjs');
  const { completeStartPage } = await import('./start-page.mjs');
  const valid = await context.validateOptions(options, '@angular/build:application');
  const folder = path.resolve(context.workspaceRoot, valid.outputPath.base);
  for await (const result of buildApplication(valid, context, { codePlugins: [await createPlugin(valid.browser === APP)] })) {
    if (result.success && app) await completeStartPage(folder, await joinScripts(folder, app));
    yield result;
  }
});
