import { Directive, ViewChild } from '@angular/core';
import { CoreSitePluginsPluginContentComponent } from '../components/plugin-content/plugin-content';

/** Whoever shows content of a plugin, itself or in a component. */
interface ContentHost {
  callComponentFunction<T>(name: string): T | undefined;
}

/**
 * Base of the pages of plugins. The component of the template is told what happens to the page, by functions with
 * Ionic's names, such as `ionViewDidEnter`, and can refuse to be left.
 */
@Directive()
export abstract class CoreSitePluginsPageBase {
  protected abstract readonly host?: ContentHost;

  /** No answer means that the page can go. */
  async canLeave(): Promise<boolean> {
    const answer = await this.host?.callComponentFunction<unknown>('canLeave');
    return answer === undefined || answer === null || !!answer;
  }

  ionViewWillEnter(): void {
    this.host?.callComponentFunction('ionViewWillEnter');
  }

  ionViewDidEnter(): void {
    this.host?.callComponentFunction('ionViewDidEnter');
  }

  ionViewWillLeave(): void {
    this.host?.callComponentFunction('ionViewWillLeave');
  }

  ionViewDidLeave(): void {
    this.host?.callComponentFunction('ionViewDidLeave');
  }

  ionViewWillUnload(): void {
    this.host?.callComponentFunction('ionViewWillUnload');
  }
}

/** Base of the pages that consist of one content. */
@Directive()
export abstract class CoreSitePluginsContentPage extends CoreSitePluginsPageBase {
  @ViewChild(CoreSitePluginsPluginContentComponent) content?: CoreSitePluginsPluginContentComponent;

  /** Whether the plugin wants its page to be pulled down. */
  ptrEnabled = true;

  get canRefresh(): boolean {
    return this.ptrEnabled && !!this.content?.dataLoaded;
  }

  protected get host(): CoreSitePluginsPluginContentComponent | undefined {
    return this.content;
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    try {
      await this.content?.refreshContent(false);
    } finally {
      await refresher?.complete();
    }
  }
}
