/*
 * Lets the app list the installed site plugins and call their methods for content. The list and
 * the calls both read site.state(installedPlugins), so what the app learns about is also what it
 * can call. A call is checked for its method and for the app's standard arguments, and the result
 * is then reshaped into the lists that the answer needs. The last two functions serve the escape
 * room plugin.
 */
import type { FormRecord } from '@/protocol';
import { installedPlugins } from '../data/siteplugins';
import { tryCode, writeOnWall } from '../data/siteplugins/rooms';
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/** Arguments with information about the app, which it sends with each call of a plugin. */
const DEFAULT_ARGS = [
  'appcustomurlscheme',
  'appid',
  'appisdesktop',
  'appismobile',
  'appiswide',
  'applang',
  'appplatform',
  'appversioncode',
  'appversionname',
  'userid',
];

export const siteplugins: SiteFunctions = {
  tool_mobile_get_plugins_supporting_mobile: siteFunction({}, (_, { site }) => ({
    plugins: site.state(installedPlugins).map(({ component, version, lang, handlers }) => ({
      component,
      version,
      addon: component,
      dependencies: [],
      fileurl: '',
      filehash: '',
      filesize: 0,
      handlers: JSON.stringify(handlers),
      lang: JSON.stringify(lang),
    })),
    warnings: [],
  })),

  tool_mobile_get_content: siteFunction(
    {
      component: text,
      method: text,
      args: listOf(recordOf({ name: text, value: text })),
    },
    ({ component, method, args }, context) => {
      const plugin = context.site.state(installedPlugins).find((candidate) => candidate.component === component);
      // Looks at own members only; otherwise inherited names such as "toString" would pass as
      // methods of the plugin.
      if (!plugin || !Object.hasOwn(plugin.methods, method)) {
        throw new SiteRefusal('codingerror', `Missing function in ${component}: ${method}`, 'coding_exception');
      }
      // Turns the list of pairs into an object. If a name comes twice, the last value counts.
      const values: FormRecord = Object.fromEntries(args.map(({ name, value }) => [name, value]));
      // Compares with undefined, so an argument that is sent with empty text counts as told. The
      // refusal names the first one missing.
      const missing = DEFAULT_ARGS.find((name) => values[name] === undefined);
      if (missing) throw new SiteRefusal('invalidparameter', `The app has not told its ${missing}`);

      // A method may return just the parts it needs; the defaults fill in the rest.
      const {
        templates = {},
        javascript = '',
        otherdata = {},
        files = [],
        restrict = {},
      } = plugin.methods[method](values, context);
      // Objects become lists of pairs here. Strings in otherdata stay as they are, and other
      // values become JSON, so { tries: 3 } is sent with the value "3".
      return {
        templates: Object.entries(templates).map(([id, html]) => ({ id, html })),
        javascript,
        otherdata: Object.entries(otherdata).map(([name, value]) => ({
          name,
          value: typeof value === 'string' ? value : JSON.stringify(value),
        })),
        files,
        restrict,
        disabled: false,
      };
    },
  ),

  // The next functions belong to the plugin itself.

  mod_escaperoom_try_code: siteFunction({ cmid: int, code: text }, ({ cmid, code }, context) => {
    const isOpen = tryCode(cmid, code, context);
    return { isopen: isOpen, message: isOpen ? 'Click. The door swings open.' : 'Nothing moves.' };
  }),

  mod_escaperoom_write: siteFunction({ cmid: int, text }, ({ cmid, text: line }, context) => {
    // The parameter is renamed to line because text is already the imported parameter type.
    writeOnWall(cmid, line, context);
    return { status: true };
  }),
};
