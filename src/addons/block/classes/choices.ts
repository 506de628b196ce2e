import type { CoreSite } from '@/core/classes/site/site';
import { CoreUtils } from '@/core/services/utils';

// What the user has chosen in a block, as this device remembers it for each account.

export function readChoice<T extends string>(site: CoreSite, name: string, otherwise: T): Promise<T> {
  return CoreUtils.ignoreErrors(site.getLocalSiteConfig(name, otherwise), otherwise);
}

/** Stores a choice without waiting for it. If that fails, the choice still counts until the app is closed. */
export function storeChoice(site: CoreSite, name: string, value: string): void {
  void CoreUtils.ignoreErrors(site.setLocalSiteConfig(name, value));
}
