import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';

/** A filter that the site has always applied by itself, so that the app has nothing to add. */
export abstract class AddonFilterSiteOnlyHandler extends CoreFilterDefaultHandler {
  override shouldBeApplied(): boolean {
    return false;
  }
}
