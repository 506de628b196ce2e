/*
 * Loads one external tool for its activity screen and starts it on demand. The tool stored by
 * fetchContent feeds the description, is handed to the helper at launch, and gives the id needed
 * to invalidate its launch data.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_LTI_COMPONENT } from '../../constants';
import { AddonModLti } from '../../services/lti';
import { AddonModLtiHelper } from '../../services/lti-helper';
import type { AddonModLtiLti } from '../../types';

/** An external tool, with the button that launches it. */
@Component({ selector: 'addon-mod-lti-index', templateUrl: './index.html', standalone: false })
export class AddonModLtiIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit {
  override component = ADDON_MOD_LTI_COMPONENT;
  // hidden until the site has told whether to show it
  override displayDescription = false;
  protected override pluginName = 'lti';
  protected override fetchContentDefaultError = 'addon.mod_lti.errorgetlti';

  lti?: AddonModLtiLti;

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  launch(): void {
    // Before a fetch has succeeded, lti is undefined, and the helper looks the tool up by the
    // module id if it needs it.
    void AddonModLtiHelper.getDataAndLaunch(this.courseId, this.module, this.lti);
  }

  protected override async fetchContent(): Promise<void> {
    this.lti = await AddonModLti.getLti(this.courseId, this.module.id);
    this.description = this.lti.intro;
    this.displayDescription = !!this.lti.showdescriptionlaunch;
    this.dataRetrieved.emit(this.lti);
  }

  protected override async invalidateContent(): Promise<void> {
    // Launch data is stored by tool id, so until a tool is loaded the second entry is undefined
    // and only the course's tools are invalidated.
    await CoreUtils.allPromises([
      AddonModLti.invalidateLti(this.courseId),
      this.lti && AddonModLti.invalidateLtiLaunchData(this.lti.id),
    ]);
  }
}
