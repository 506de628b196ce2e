/*
 * Builds the list of activity types that the block shows for a course. fetchContent loads the
 * sections through the watcher, getTypes reduces them to one name for each type, with all
 * resources under a single key, and the icons are then looked up to complete the entries. Choosing
 * an entry leads to a page for that type. Loading, invalidation and navigation all take the course
 * from getCourseId, so they agree on it.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreConstants } from '@/core/constants';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseSection } from '@/core/features/course/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { Translate } from '@/core/singletons';

/** Activities of one type, or all resources. */
interface Entry {
  icon: string;
  /**
   * The type whose icon is shown. It differs from modName only for resources, which borrow the
   * icon of pages.
   */
  iconModName: string;
  name: string;
  /** The type, or "resources". */
  modName: string;
}

/**
 * Takes the place of a module type, both as a key in the names and as the modName handed to the
 * list page.
 */
const RESOURCES = 'resources';
const RESOURCES_ICON = 'page';

/** The types of activities in a course, each of which opens a list. */
@Component({ selector: 'addon-block-activitymodules', templateUrl: './activitymodules.html', standalone: false })
export class AddonBlockActivityModulesComponent extends CoreBlockBaseComponent {
  entries: Entry[] = [];
  override fetchContentDefaultError = 'Error getting activity modules data.';

  constructor() {
    super('AddonBlockActivityModulesComponent');
  }

  override async invalidateContent(): Promise<void> {
    await CoreCourse.invalidateSections(this.getCourseId());
  }

  async gotoCoureListModType({ modName, name }: Entry): Promise<void> {
    await CoreNavigator.navigateToSitePath(`course/${this.getCourseId()}/list-mod-type`, {
      params: { modName, title: name },
    });
  }

  protected override async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    const options = { excludeContents: true, readingStrategy: watcher.getReadingStrategy() };
    const { names, icons } = this.getTypes(
      await watcher.watchRequest(CoreCourse.getSectionsObservable(this.getCourseId(), options)),
    );
    // Promise.all keeps the sorted order, whichever icon arrives first. If one lookup fails, the
    // whole fetch fails and the former entries stay.
    this.entries = await Promise.all(
      Object.entries(CoreUtils.sortValues(names)).map(async ([modName, name]): Promise<Entry> => {
        const iconModName = modName === RESOURCES ? RESOURCES_ICON : modName;
        return {
          icon: await CoreCourseModuleDelegate.getModuleIconSrc(iconModName, icons[iconModName]),
          iconModName,
          name,
          modName,
        };
      }),
    );
  }

  /** Outside of courses, the block is about the site home. */
  private getCourseId(): number {
    // An instanceId of 0, or none, leads to the site home even at course level.
    return this.contextLevel === 'course' && this.instanceId ? this.instanceId : CoreSites.getCurrentSiteHomeId();
  }

  /** The types of which the user can see something: their names, and the icons that the site has for them. */
  private getTypes(sections: CoreCourseSection[]): {
    names: Record<string, string>;
    icons: Record<string, string | undefined>;
  } {
    const { FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_OTHER, MOD_ARCHETYPE_RESOURCE } = CoreConstants;
    const names: Record<string, string> = {};
    const icons: Record<string, string | undefined> = {};
    const seen = new Set<string>();
    for (const section of sections) {
      for (const module of section.modules) {
        const { modname, modplural, modicon } = module;
        if (
          seen.has(modname) ||
          !CoreCourseHelper.canUserViewModule(module, section) ||
          !CoreCourse.moduleHasView(module)
        )
          continue;

        // Marked only after the checks: if the first forum is hidden and the second is visible,
        // the second still adds the type.
        seen.add(modname);
        if (
          CoreCourseModuleDelegate.supportsFeature<number>(modname, FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_OTHER) ===
          MOD_ARCHETYPE_RESOURCE
        ) {
          // Types of this archetype share one key. Two forums and modules of two resource types
          // thus give two names: one for forums, one for resources.
          names[RESOURCES] ??= Translate.instant('core.resources');
        } else {
          names[modname] = modplural;
        }
        // Without such an address the type has no icon here, and getModuleIconSrc is handed
        // undefined. For resources, only the icon stored under the page type is read later.
        if (CoreUrlUtils.isThemeImageUrl(modicon)) icons[modname] = modicon;
      }
    }
    return { names, icons };
  }
}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockActivityModulesComponent] })
export class AddonBlockActivityModulesComponentsModule {}
