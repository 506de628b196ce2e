import { Translate } from '@/core/singletons';
import type { AddonModAssignPlugin } from '../../types';

/** The name of a plugin for the user: the app's own text if there is one, otherwise the name that the site sends. */
export function getPluginName(kind: 'submission' | 'feedback', { type, name }: AddonModAssignPlugin): string {
  const key = `addon.mod_assign_${kind}_${type}.pluginname`;
  const translated = Translate.instant(key);
  return translated === key ? name || '' : translated;
}
