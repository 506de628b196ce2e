import { Translate } from '@/core/singletons';

/** The name that a plugin gives itself; without one, what the site says. */
export function translatePluginName(prefix: string, name: string): string {
  const key = `${prefix}pluginname`;
  const translated = Translate.instant(key);
  return translated === key ? name : translated;
}
