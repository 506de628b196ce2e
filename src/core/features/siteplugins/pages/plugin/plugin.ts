import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePluginsContentPage } from '../../classes/plugin-content-page';
import type { CoreSitePluginsPageParams } from '../../classes/plugin-page';

/** Shows what a method of a plugin answers. */
@Component({ selector: 'page-core-site-plugins-plugin', templateUrl: './plugin.html', standalone: false })
export class CoreSitePluginsPluginPage extends CoreSitePluginsContentPage implements OnInit {
  component?: string;
  method?: string;
  params: CoreSitePluginsPageParams = {};

  private readonly route = inject(ActivatedRoute);

  ngOnInit(): void {
    const param = <T>(name: string): T | undefined => CoreNavigator.getRouteParam<T>(name, { route: this.route });
    this.params = {
      title: param('title'), args: param('args'), initResult: param('initResult'), jsData: param('jsData'), preSets: param('preSets'),
    };
    this.ptrEnabled = !CoreUtils.isFalseOrZero(CoreNavigator.getRouteBooleanParam('ptrEnabled', { route: this.route }));
    this.component = param('component');
    this.method = param('method');
  }
}
