/*
 * Sets up a course activity with a fixed text as its content: the page is typed for the component,
 * which calls its base class's ngOnInit and then loads its content, and the module declares both.
 */
import { Component, NgModule, type OnInit } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { activityPageTemplate, CoreCourseModuleMainActivityPage } from '../classes/main-activity-page';
import { CoreCourseModuleMainActivityComponent } from '../classes/main-activity-component';
import { CoreCourseComponentsModule } from '../components/components.module';

@Component({ selector: 'zz-index', template: '<core-course-activity-frame [activity]="this"><p description>a</p> hello </core-course-activity-frame>', standalone: false })
export class ZzIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit {
  override component = 'zz';
  protected override pluginName = 'quiz';
  override async ngOnInit(): Promise<void> { super.ngOnInit(); await this.loadContent(false, true); }
  protected override isRefreshSyncNeeded(data: { id: number }): boolean { return data.id === 3; }
  /**
   * Fetches nothing and only logs its two flags, so the template doesn't depend on loaded data.
   */
  protected override async fetchContent(refresh: boolean, sync: boolean): Promise<void> { console.log(refresh, sync); }
}
/**
 * The name passed here equals the selector of ZzIndexComponent, so the two have to change
 * together.
 */
@Component({ selector: 'page-zz-index', template: activityPageTemplate('zz-index'), standalone: false })
export class ZzIndexPage extends CoreCourseModuleMainActivityPage<ZzIndexComponent> {}

@NgModule({ imports: [CoreSharedModule, CoreCourseComponentsModule], declarations: [ZzIndexComponent, ZzIndexPage] })
export class ZzModule {}
