import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePluginsContentPage } from '../../classes/plugin-content-page';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsContent } from '../../types';

/** A tab of a course that a plugin fills. */
@Component({ selector: 'core-site-plugins-course-option', templateUrl: './course-option.html', standalone: false })
export class CoreSitePluginsCourseOptionPage extends CoreSitePluginsContentPage implements OnInit {
  component?: string;
  method?: string;
  args?: CoreSitePluginsArgs;
  initResult?: CoreSitePluginsContent | null;

  private readonly route = inject(ActivatedRoute);

  async ngOnInit(): Promise<void> {
    // after a reload of the page, the plugins may still be loading
    await CoreSitePlugins.waitFetchPlugins();
    const { route } = this;
    const name = CoreNavigator.getRouteParam('handlerUniqueName', { route });
    const handler = name ? CoreSitePlugins.getSitePluginHandler(name) : undefined;
    if (!handler) return;

    const { plugin, handlerSchema, initResult } = handler;
    this.component = plugin.component;
    this.method = handlerSchema.method;
    this.args = { courseid: CoreNavigator.getRouteNumberParam('courseId', { route }) };
    this.initResult = initResult;
    this.ptrEnabled = !CoreUtils.isFalseOrZero(handlerSchema.ptrenabled);
  }
}
