/*
 * Shows the title of a block as a button, and looks up the handler of the plugin only when the
 * user taps it. The handler then gives the page to open, along with its parameters.
 */
import { Component } from '@angular/core';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { describeHandlerPage, getContentPath, toPageArgs } from '../../classes/plugin-page';
import { CoreSitePlugins } from '../../services/siteplugins';

/** A block of a plugin that is only a title, which opens a page. */
@Component({
  selector: 'core-siteplugins-only-title-block',
  template: `
    <ion-item button detail="true" lines="none" (click)="gotoBlock()">
      <ion-label class="ion-text-wrap"
        ><h2>{{ title | translate }}</h2></ion-label
      >
    </ion-item>
  `,
  standalone: false,
})
export class CoreSitePluginsOnlyTitleBlockComponent extends CoreBlockBaseComponent {
  constructor() {
    super('CoreSitePluginsOnlyTitleBlockComponent');
  }

  async gotoBlock(): Promise<void> {
    const handler = CoreSitePlugins.getSitePluginHandler(CoreBlockDelegate.getHandlerName(this.block?.name ?? ''));
    // A tap does nothing when no plugin handles this block.
    if (!handler) return;
    const { plugin, handlerSchema, initResult } = handler;
    const args = { contextlevel: this.contextLevel, instanceid: this.instanceId };
    const { params } = describeHandlerPage(plugin, this.title, handlerSchema, initResult);
    // The arguments go into the path and, through toPageArgs, into the parameters of the page.
    // They are spread last, so they win over a parameter of the same name that describes the
    // handler.
    await CoreNavigator.navigateToSitePath(getContentPath(plugin.component, handlerSchema.method ?? '', args), {
      params: { ...params, ...toPageArgs(args) },
    });
  }
}
