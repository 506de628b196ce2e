/*
 * Looks up the handler that a plugin has registered for the name of a block and hands its
 * component, method and arguments to the content component in the template. The lookup runs when
 * the inputs change and again on init, and ends early once a handler is known. Until one is found,
 * the template shows at most the heading. Later reads and invalidations use the same component,
 * method and arguments.
 */
import { Component, type OnChanges, ViewChild } from '@angular/core';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import { Translate } from '@/core/singletons';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsContent } from '../../types';
import { CoreSitePluginsPluginContentComponent } from '../plugin-content/plugin-content';

/** A block whose content comes from a plugin. */
@Component({
  selector: 'core-site-plugins-block',
  template: `
    @if (heading) {
      <ion-item-divider sticky="true"
        ><ion-label class="ion-text-wrap"
          ><h2>{{ heading }}</h2></ion-label
        ></ion-item-divider
      >
    }
    @if (component && method) {
      <core-site-plugins-plugin-content
        [component]="component"
        [method]="method"
        [args]="args"
        [initResult]="initResult"
      ></core-site-plugins-plugin-content>
    }
  `,
  standalone: false,
})
export class CoreSitePluginsBlockComponent extends CoreBlockBaseComponent implements OnChanges {
  @ViewChild(CoreSitePluginsPluginContentComponent) content?: CoreSitePluginsPluginContentComponent;

  component?: string;
  method?: string;
  args?: CoreSitePluginsArgs;
  initResult?: CoreSitePluginsContent | null;

  constructor() {
    super('CoreSitePluginsBlockComponent');
  }

  /** Nothing when the plugin gives its block no title, which then has no text. */
  get heading(): string {
    // A key without a translation comes back unchanged, so equal strings mean that there is no
    // text to show. A block without a title takes the same way, as undefined equals undefined.
    const text = this.title && Translate.instant(this.title);
    return text === this.title ? '' : text;
  }

  override async ngOnInit(): Promise<void> {
    // Comes before the init of the base class, so that the component, method and arguments are set
    // by the time that one runs.
    this.findHandler();
    await super.ngOnInit();
  }

  override ngOnChanges(): void {
    this.findHandler();
  }

  override async invalidateContent(): Promise<void> {
    const { component, method, args } = this;
    if (component && method) await CoreSitePlugins.invalidateContent(component, method, args);
  }

  /** Reads the content again. The first time, the content component does that itself. */
  protected override async fetchContent(): Promise<void> {
    if (this.content?.dataLoaded) await this.content.fetchContent(true);
  }

  private findHandler(): void {
    // The first handler found is kept, so later calls end here. Without a block there is no name
    // to look up yet, and the next change of the inputs tries again.
    if (this.component || !this.block) return;
    const handler = CoreSitePlugins.getSitePluginHandler(CoreBlockDelegate.getHandlerName(this.block.name));
    if (!handler) return;
    this.component = handler.plugin.component;
    this.method = handler.handlerSchema.method;
    this.args = { contextlevel: this.contextLevel, instanceid: this.instanceId, blockid: this.block.instanceid };
    this.initResult = handler.initResult;
  }
}
