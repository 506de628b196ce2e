/*
 * Serves as the page for the activity's folder and for the folders inside of it. On start it takes
 * the folder's record and the subfolder from the route parameters, and the template passes both on
 * to the component. Whether there is a subfolder decides on title, collapsing and refreshing.
 */
import { Component, type OnInit } from '@angular/core';
import {
  activityPageTemplate,
  CoreCourseModuleMainActivityPage,
} from '@/core/features/course/classes/main-activity-page';
import { CoreNavigator } from '@/core/services/navigator';
import type { AddonModFolderIndexComponent } from '../../components/index/index';
import type { AddonModFolderFolder, AddonModFolderSubfolder } from '../../types';

/** A folder, or one of the folders inside of it. */
@Component({
  selector: 'page-addon-mod-folder-index',
  template: activityPageTemplate(
    'addon-mod-folder-index',
    '[folderInstance]="folderInstance" [subfolder]="subfolder"',
    '[collapsible]="!subfolder"',
  ),
  standalone: false,
})
export class AddonModFolderIndexPage
  extends CoreCourseModuleMainActivityPage<AddonModFolderIndexComponent>
  implements OnInit
{
  folderInstance?: AddonModFolderFolder;
  subfolder?: AddonModFolderSubfolder;

  override get canRefresh(): boolean {
    // A subfolder is handed over by navigation and not read by this page, so refreshing is left to
    // the activity's own folder.
    return super.canRefresh && !this.subfolder;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const { route } = this;
    this.folderInstance = CoreNavigator.getRouteParam<AddonModFolderFolder>('folderInstance', { route });
    this.subfolder = CoreNavigator.getRouteParam<AddonModFolderSubfolder>('subfolder', { route });
    // Set after super.ngOnInit(), so that a title set there can't replace it.
    if (this.subfolder) this.title = this.subfolder.filename;
  }
}
