/*
 * Shows a wiki, or one page of it, inside the shared frame of activity pages. The route's params
 * are copied into fields, and the template hands these to the wiki component as inputs. Collapsing
 * is asked for only while the route names no page by id or title.
 */
import { Component, type OnInit } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import { AddonModWikiIndexComponent } from '../../components/index/index';

/** A page of a wiki. */
@Component({
  selector: 'page-addon-mod-wiki-index',
  template: activityPageTemplate(
    'addon-mod-wiki-index',
    '[action]="action" [pageId]="pageId" [pageTitle]="pageTitle" [subwikiId]="subwikiId" [userId]="userId" [groupId]="groupId"',
    '[collapsible]="!pageId && !pageTitle"',
  ),
  standalone: false,
})
export class AddonModWikiIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModWikiIndexComponent>
  implements OnInit
{
  action = 'page';
  pageId?: number;
  pageTitle?: string;
  subwikiId?: number;
  userId?: number;
  groupId?: number;

  override ngOnInit(): void {
    const { route } = this;
    // Only a param that is absent becomes 'page'; an empty one stays empty, as ?? looks for null
    // and undefined alone.
    this.action = CoreNavigator.getRouteParam('action', { route }) ?? 'page';
    this.pageId = CoreNavigator.getRouteNumberParam('pageId', { route });
    this.pageTitle = CoreNavigator.getRouteParam('pageTitle', { route });
    this.subwikiId = CoreNavigator.getRouteNumberParam('subwikiId', { route });
    this.userId = CoreNavigator.getRouteNumberParam('userId', { route });
    this.groupId = CoreNavigator.getRouteNumberParam('groupId', { route });
    // Comes last, so that the inherited start already finds the params in the fields.
    super.ngOnInit();
  }
}
