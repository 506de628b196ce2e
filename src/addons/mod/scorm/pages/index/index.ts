import { Component, type OnInit } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import type { AddonModScormIndexComponent } from '../../components/index/index';
import type { AddonModScormAutoPlayData } from '../../types';

/** The page of a package. Links to the player come here as well, and go on by themselves. */
@Component({
  selector: 'page-addon-mod-scorm-index',
  template: activityPageTemplate('addon-mod-scorm-index', '[autoPlayData]="autoPlayData"'),
  standalone: false,
})
export class AddonModScormIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModScormIndexComponent>
  implements OnInit
{
  /** What the link to the player has asked for. */
  autoPlayData?: AddonModScormAutoPlayData;

  override ngOnInit(): void {
    const { route } = this;
    if (CoreNavigator.getRouteBooleanParam('autoPlay', { route })) {
      this.autoPlayData = {
        mode: CoreNavigator.getRouteParam('mode', { route }),
        newAttempt: CoreNavigator.getRouteBooleanParam('newAttempt', { route }),
        organizationId: CoreNavigator.getRouteParam('organizationId', { route }),
        scoId: CoreNavigator.getRouteNumberParam('scoId', { route }),
      };
    }
    super.ngOnInit();
  }
}
