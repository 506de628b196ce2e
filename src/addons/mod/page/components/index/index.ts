/*
 * Shows the text of a page activity. `ngOnInit` starts the loading, and `fetchContent` has the
 * files downloaded where needed, then builds the HTML while the page's record is read. The record
 * decides whether the description and the date of the last change are shown, and is passed on
 * through `dataRetrieved`. Refreshing and logging of views go through `AddonModPage`.
 */
import { Component, type OnInit } from '@angular/core';
import { isShown, readDisplayOptions } from '@/core/features/course/classes/display-options';
import { CoreCourseModuleMainResourceComponent } from '@/core/features/course/classes/main-resource-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_PAGE_COMPONENT } from '../../constants';
import { AddonModPage } from '../../services/page';
import { AddonModPageHelper } from '../../services/page-helper';
import type { AddonModPageDisplayOptions, AddonModPagePage } from '../../types';

/** A page of text and pictures to read. */
@Component({
  selector: 'addon-mod-page-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModPageIndexComponent extends CoreCourseModuleMainResourceComponent implements OnInit {
  override component = ADDON_MOD_PAGE_COMPONENT;
  // hidden until the site has told whether to show it
  override displayDescription = false;
  protected override pluginName = 'page';
  protected override fetchContentDefaultError = 'addon.mod_page.errorwhileloadingthepage';

  page?: AddonModPagePage;
  /** HTML. */
  contents = '';
  displayTimemodified = true;
  /** In seconds. */
  timemodified?: number;

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  protected override async fetchContent(refresh = false): Promise<void> {
    // A failed download is handed back as a flag, so the text can still be shown, with a warning
    // set at the end.
    const { failed, error } = await this.downloadResourceIfNeeded(refresh);
    const files = await CoreCourse.getModuleContents(this.module);
    // The text and the record don't depend on each other, so they load side by side. If either
    // fails, the whole load fails and `contents` keeps its former value.
    const [contents] = await Promise.all([AddonModPageHelper.getPageHtml(files, this.module.id), this.loadPageData()]);
    this.contents = contents;
    this.warning = failed ? this.getErrorDownloadingSomeFilesMessage(error) : '';
  }

  protected async loadPageData(): Promise<void> {
    const page = await AddonModPage.getPageData(this.courseId, this.module.id);
    const { printintro, printlastmodified } = readDisplayOptions<AddonModPageDisplayOptions>(page.displayoptions);
    this.page = page;
    this.description = page.intro;
    this.displayDescription = isShown(printintro);
    this.displayTimemodified = isShown(printlastmodified);
    this.timemodified = page.timemodified;
    this.dataRetrieved.emit(page);
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModPage.invalidateContent(this.module.id, this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    // Without an instance there is no id to log. Errors of the log are swallowed, so that the
    // analytics event still goes out.
    if (this.module.instance) await CoreUtils.ignoreErrors(AddonModPage.logView(this.module.instance));
    await this.analyticsLogEvent('mod_page_view_page');
  }
}
