import { Translate } from '@/core/singletons';
import type { AddonModAssignPlugin } from '../../types';

/** What the user calls a plugin: the app's word for it, or that of the site. */
export function getPluginName(kind: 'submission' | 'feedback', { type, name }: AddonModAssignPlugin): string {
  const key = `addon.mod_assign_${kind}_${type}.pluginname`;
  const translated = Translate.instant(key);
  return translated === key ? name || '' : translated;
}
