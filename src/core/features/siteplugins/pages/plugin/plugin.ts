import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePluginsContentPage } from '../../classes/plugin-content-page';
import type { CoreSitePluginsPageParams } from '../../classes/plugin-page';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs } from '../../types';

/** Shows what a method of a plugin answers. */
@Component({ selector: 'page-core-site-plugins-plugin', templateUrl: './plugin.html', standalone: false })
export class CoreSitePluginsPluginPage extends CoreSitePluginsContentPage implements OnInit {
  component?: string;
  method?: string;
  params: CoreSitePluginsPageParams = {};

  private readonly route = inject(ActivatedRoute);

  async ngOnInit(): Promise<void> {
    // after a reload of the page, the plugins are still loading, and only those parameters are left that are texts
    await CoreSitePlugins.waitFetchPlugins();
    const param = <T>(name: string): T | undefined => CoreNavigator.getRouteParam<T>(name, { route: this.route });
    const component = param<string>('component') ?? '';
    const method = param<string>('method') ?? '';
    const hasInitResult = 'initResult' in this.route.snapshot.queryParams;
    this.params = {
      title: param('title'),
      args:
        param('args') ?? CoreTextUtils.parseJSON<CoreSitePluginsArgs | undefined>(param('argsText') ?? '', undefined),
      initResult:
        param('initResult') ?? (hasInitResult ? CoreSitePlugins.findInitResult(component, method) : undefined),
      jsData: param('jsData'),
      preSets: param('preSets'),
    };
    this.ptrEnabled = !CoreUtils.isFalseOrZero(CoreNavigator.getRouteBooleanParam('ptrEnabled', { route: this.route }));
    this.component = component;
    this.method = method;
  }
}
