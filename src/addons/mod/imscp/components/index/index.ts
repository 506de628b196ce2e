/*
 * Shows the start page of a content package and leads into the reader. The base class drives the
 * loading, and this class fills in its steps: fetching, invalidating and logging. fetchContent
 * turns the contents of the module into the flat list of items and finds out whether the user has
 * been in the package before; open goes to the view page and remembers that in hasStarted.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreCourseModuleMainResourceComponent } from '@/core/features/course/classes/main-resource-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_IMSCP_COMPONENT, ADDON_MOD_IMSCP_PAGE_NAME } from '../../constants';
import { AddonModImscp } from '../../services/imscp';
import type { AddonModImscpFlatItem } from '../../types';

/** The way into a content package: its pages, and a button to read on. */
@Component({
  selector: 'addon-mod-imscp-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModImscpIndexComponent extends CoreCourseModuleMainResourceComponent implements OnInit {
  override component = ADDON_MOD_IMSCP_COMPONENT;
  protected override pluginName = 'imscp';

  items: AddonModImscpFlatItem[] = [];
  hasStarted = false;

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  /** @param initialHref Default: where the user has left the package, or the first page. */
  async open(initialHref?: string): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_IMSCP_PAGE_NAME}/${this.courseId}/${this.module.id}/view`, {
      params: { initialHref },
    });
    // Set after the navigation, so whoever comes back finds the package marked as started without
    // another fetch.
    this.hasStarted = true;
  }

  protected override async fetchContent(refresh = false): Promise<void> {
    const { module, courseId } = this;
    // without this, a refresh would show the pages that came with the course, however old
    const ignoreCache = refresh && CoreNetwork.isOnline();
    // The two requests don't depend on each other. Nothing is assigned until both have succeeded,
    // so a failed refresh leaves the old items and description in place.
    const [imscp, contents] = await Promise.all([
      AddonModImscp.getImscp(courseId, module.id),
      CoreCourse.getModuleContents(module, courseId, undefined, false, ignoreCache),
    ]);
    this.items = AddonModImscp.createItemList(contents);
    this.description = imscp.intro;
    this.dataRetrieved.emit(imscp);
    // Once true, this stays true and the last item isn't looked up again. Only undefined means
    // that the package was never opened.
    this.hasStarted ||= (await AddonModImscp.getLastItemViewed(imscp.id)) !== undefined;
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModImscp.invalidateContent(this.module.id, this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    // Without an instance id there is nothing to log on the site. A failed log is ignored, so the
    // event for analytics is sent anyway.
    if (this.module.instance) await CoreUtils.ignoreErrors(AddonModImscp.logView(this.module.instance));
    await this.analyticsLogEvent('mod_imscp_view_imscp');
  }
}
