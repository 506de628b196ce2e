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

/** What the bundler tells of the app, once it is built. */
let app;

/** What this app's bundles need beyond the stock builder. */
const createPlugin = async () => {
  const { environment } = await import('../environment.mjs'), { checkStartSize } = await import('../start-size.mjs');
  return { name: 'run-time-templates', setup(build) {
    build.initialOptions.define.ngJitMode = 'true';    // keep the scopes
    build.initialOptions.define.KESTRO_ENVIRONMENT = JSON.stringify(environment('production'));
    build.initialOptions.keepNames = true;             // real class names: scripts find services by them
    build.onEnd(({ metafile }) => {
      if (!metafile) return { errors: [] };
      if (metafile.inputs['src/main.ts']) app = metafile;
      return { errors: checkStartSize(metafile) };
    });
  } };
};
exports.default = createBuilder(async function* (options, context) {
  (await import('../generate.mjs')).generate(options.watch);
  const o = await context.validateOptions(options, '@angular/build:application');
  const { joinScripts } = await import('./join-scripts.mjs');
  for await (const result of buildApplication(o, context, { codePlugins: [await createPlugin()] })) {
    if (result.success && app) await joinScripts(path.resolve(context.workspaceRoot, o.outputPath.base), app);
    yield result;
  }
});
