import { Component, DestroyRef, inject, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePluginsPageBase } from '../../classes/plugin-content-page';
import { CoreSitePluginsModuleIndexComponent } from '../../components/module-index/module-index';
import { CoreSitePlugins } from '../../services/siteplugins';

/** The page of an activity that a plugin brings. */
@Component({ selector: 'page-core-site-plugins-module-index', templateUrl: './module-index.html', standalone: false })
export class CoreSitePluginsModuleIndexPage extends CoreSitePluginsPageBase implements OnInit {
  @ViewChild(CoreSitePluginsModuleIndexComponent) content?: CoreSitePluginsModuleIndexComponent;

  title?: string;
  module?: CoreCourseModuleData;
  courseId?: number;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  get canRefresh(): boolean {
    return !!this.content?.ptrEnabled && !!this.content.content?.dataLoaded;
  }

  protected get host(): CoreSitePluginsModuleIndexComponent | undefined {
    return this.content;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    this.title = CoreNavigator.getRouteParam('title', { route });
    this.courseId = CoreNavigator.getRouteNumberParam('courseId', { route });
    try {
      this.module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module', { route }) ?? (await this.findModule());
    } catch (error) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return;
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }

    this.title = (this.title ?? this.module.name).trim();
    const options = { clean: false, courseId: this.courseId, wsNotFiltered: false, singleLine: true };
    const formatted = await CoreUtils.ignoreErrors(
      CoreFilterHelper.getFiltersAndFormatText(this.title, 'module', this.module.id, options),
    );
    this.title = formatted?.text ?? this.title;
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.content?.doRefresh(refresher);
  }

  /** After a reload, only the address of the page is left. */
  private async findModule(): Promise<CoreCourseModuleData> {
    await CoreSitePlugins.waitFetchPlugins();
    return CoreCourse.getModule(
      CoreNavigator.getRequiredRouteNumberParam('cmId', { route: this.route }),
      this.courseId,
    );
  }
}
