/*
 * Shows the activities in the main section of the site home. fetchContent reads the sections,
 * picks the main one, has handler data added to its modules and takes out the news forum if the
 * front page lists the news itself. The result goes into mainMenuBlock, which invalidateContent
 * also uses to know which modules to invalidate.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreCourseComponentsModule } from '@/core/features/course/components/components.module';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseSectionWithStatus } from '@/core/features/course/types';
import { CoreSiteHome, CoreSiteHomeFrontPageItem } from '@/core/features/sitehome/services/sitehome';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';

/**
 * Compared with the section number, not with the section id.
 */
const MAIN_SECTION = 0;

/** The main section of the site home. */
@Component({ selector: 'addon-block-sitemainmenu', templateUrl: './sitemainmenu.html', standalone: false })
export class AddonBlockSiteMainMenuComponent extends CoreBlockBaseComponent {
  readonly component = 'AddonBlockSiteMainMenu';
  readonly siteHomeId = CoreSites.getCurrentSiteHomeId();
  mainMenuBlock?: CoreCourseSectionWithStatus;
  override fetchContentDefaultError = 'Error getting main menu data.';

  constructor() {
    super('AddonBlockSiteMainMenuComponent');
  }

  /**
   * Before the first load, or with an empty section, there are no modules to invalidate, and the
   * last entry is then undefined or 0 instead of a promise.
   */
  override async invalidateContent(): Promise<void> {
    const { mainMenuBlock, siteHomeId } = this;
    await CoreUtils.allPromises([
      CoreCourse.invalidateSections(siteHomeId),
      CoreSiteHome.invalidateNewsForum(siteHomeId),
      mainMenuBlock?.modules.length &&
        CoreCourseModulePrefetchDelegate.invalidateModules(mainMenuBlock.modules, siteHomeId),
    ]);
  }

  protected override async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    // The contents of the modules are left out of the request.
    const options = { excludeContents: true, readingStrategy: watcher.getReadingStrategy() };
    const sections = await watcher.watchRequest(CoreCourse.getSectionsObservable(this.siteHomeId, options));
    const mainSection = sections.find(({ section }) => section === MAIN_SECTION);
    const frontPageItems = CoreSites.getCurrentSite()?.getStoredConfig('frontpageloggedin');
    // Without a main section or the front page setting there is nothing to decide on. An earlier
    // mainMenuBlock stays as it is.
    if (!mainSection || frontPageItems === undefined) return;

    // The helper takes a list of sections, so the one section goes in as a list and is taken out
    // of the result again.
    const {
      sections: [section],
    } = await CoreCourseHelper.addHandlerDataForModules([mainSection], this.siteHomeId, undefined, undefined, true);
    // The setting is a list such as "2,0". Each part is compared as a number, so "2,0" has the
    // news and "2,4" does not.
    const hasNews = frontPageItems
      .split(',')
      .some((item) => parseInt(item, 10) === CoreSiteHomeFrontPageItem.NEWS_ITEMS);
    // if this fails, the announcements are shown twice, which does no harm
    if (hasNews && section.hasContent) await CoreUtils.ignoreErrors(this.removeNewsForum(section));
    // Set last, so that the template does not show the forum for a moment before it is removed. If
    // the removal failed, the section is shown complete.
    this.mainMenuBlock = section;
  }

  /** Takes the announcements out of the section, as the front page shows them by itself. */
  private async removeNewsForum(section: CoreCourseSectionWithStatus): Promise<void> {
    // If this call fails, the modules have not been touched yet.
    const { id } = await CoreSiteHome.getNewsForum(this.siteHomeId);
    // The type is checked too, as an activity of another type may have the same instance number.
    const forum = section.modules.find(({ modname, instance }) => modname === 'forum' && instance === id);
    // When the forum is not in this section, forum is undefined and the filter keeps each module.
    section.modules = section.modules.filter((module) => module !== forum);
  }
}

/** This module comes with everything that shows activities, so it is only loaded with the first block that needs it. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [AddonBlockSiteMainMenuComponent],
})
export class AddonBlockSiteMainMenuComponentsModule {}
