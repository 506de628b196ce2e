import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreForms } from '@/core/singletons/forms';
import { ADDON_MOD_WIKI_COMPONENT } from '../constants';
import { AddonModWikiSync } from '../services/wiki-sync';
import type { AddonModWikiSubwikiIds } from '../types';

/** Keeps syncs away from the subwiki in which somebody is writing. */
export class AddonModWikiSubwikiBlock {
  /** Of the sync that waits; empty for none. */
  id = '';
  private readonly siteId = CoreSites.getCurrentSiteId();
  /** Tells this screen from others that block the same subwiki. */
  private readonly operation = CoreForms.uniqueId('edit');

  /** Takes the place of the block before. */
  block({ subwikiId, wikiId, userId, groupId }: AddonModWikiSubwikiIds): void {
    const id = AddonModWikiSync.getSubwikiBlockId(subwikiId, wikiId, userId, groupId);
    if (id === this.id) return;
    this.unblock();
    this.id = id;
    CoreSync.blockOperation(ADDON_MOD_WIKI_COMPONENT, id, this.operation, this.siteId);
  }

  unblock(): void {
    if (this.id) CoreSync.unblockOperation(ADDON_MOD_WIKI_COMPONENT, this.id, this.operation, this.siteId);
    this.id = '';
  }
}
