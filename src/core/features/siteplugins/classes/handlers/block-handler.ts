/*
 * Describes a plugin's block to the code that shows blocks. The title and the block's name are
 * fixed when the handler is made; the schema decides the CSS class and which of two components is
 * used.
 */
import type { CoreBlockDisplayData, CoreBlockHandler } from '@/core/features/block/types';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData } from '../../types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A type of block whose content comes from a plugin, or whose title opens a page of it. */
export class CoreSitePluginsBlockHandler extends CoreSitePluginsBaseHandler implements CoreBlockHandler {
  constructor(
    name: string,
    private readonly title: string,
    readonly blockName: string,
    private readonly handlerSchema: CoreSitePluginsHandlerData,
    protected readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
  }

  async getDisplayData(): Promise<CoreBlockDisplayData> {
    const { CoreSitePluginsBlockComponent, CoreSitePluginsOnlyTitleBlockComponent } =
      await import('../../components/components.module');
    // Without displaydata both are undefined: a block named badges then gets the class
    // block_badges and the component with content.
    const { class: cssClass, type } = this.handlerSchema.displaydata ?? {};
    return {
      title: this.title,
      class: cssClass ?? `block_${this.blockName}`,
      component: type === 'title' ? CoreSitePluginsOnlyTitleBlockComponent : CoreSitePluginsBlockComponent,
    };
  }
}
