const path = require('node:path');
const { createBuilder } = require('@angular-devkit/architect');
const { buildApplication } = require('@angular/build');
const root = path.dirname(require.resolve('@angular/build/package.json'));
const compilerOptions = require(path.join(root, 'src/tools/esbuild/compiler-plugin-options.js'));

const APP = 'src/main.ts';

// Makes Angular keep the information which components belong to a module, also for libraries. Templates from sites are
// compiled in the app and need it. The option is meant for tests.
const createOptions = compilerOptions.createCompilerPluginOptions;
compilerOptions.createCompilerPluginOptions = (...args) => {
  const options = createOptions(...args);
  if (!('includeTestMetadata' in options)) throw new Error('@angular/build changed');
  return { ...options, includeTestMetadata: true };
};

/** Information about the built app from esbuild. */
let app;

/** Changes the settings of esbuild for this app. */
const createPlugin = async (isApp) => {
  const { environment } = await import('../environment.mjs');
  const { checkStartSize } = await import('../start-size.mjs');
  return {
    name: 'run-time-templates',
    setup(build) {
      const { define } = build.initialOptions;
      // also needed for keeping the information about modules
      define.ngJitMode = 'true';
      // The app itself reads these data from its start page. They change with each build, and would change the hash of
      // the script that contains them.
      if (!isApp) define.KESTRO_ENVIRONMENT = JSON.stringify(environment('production'));
      // otherwise, the names that scripts import from each other could change with each build
      build.initialOptions.minifyIdentifiers = false;
      // keeps the names of classes, by which scripts of sites find services
      build.initialOptions.keepNames = true;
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
  for await (const result of buildApplication(valid, context, {
    codePlugins: [await createPlugin(valid.browser === APP)],
  })) {
    if (result.success && app) await completeStartPage(folder, await joinScripts(folder, app));
    yield result;
  }
});
