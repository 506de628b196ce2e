/*
 * Supplies the list entry, the page and the main component for activities without a handler of
 * their own. Tapping the entry opens a preview page inside the app, while an extra button, present
 * when the activity has an address, opens the site's page in the browser. Both actions first stop
 * the event, so that a tap has one effect.
 */
import { Injectable, type Type } from '@angular/core';
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import type { CoreCourseModuleHandler, CoreCourseModuleHandlerData } from '../course-module-delegate';

/** Shows activities of types that the app doesn't support. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModuleDefaultHandlerService implements CoreCourseModuleHandler {
  readonly name = 'CoreCourseModuleDefault';
  readonly modName = 'default';
  readonly pageName = '';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getData(module: CoreCourseModuleData): CoreCourseModuleHandlerData {
    // Held in a constant so that the button's action, which runs later, uses the address that was
    // checked here. Without one, the spread below adds no button.
    const { url } = module;
    return {
      icon: CoreCourse.getModuleIconSrc(module.modname, module.modicon),
      title: module.name,
      class: `core-course-default-handler core-course-module-${module.modname}-handler`,
      action: async (event, tapped, courseId, options) => {
        stop(event);
        // Opens the module passed with the tap, not the one that the entry was built from.
        await this.openActivityPage(tapped, courseId, options);
      },
      ...(url && {
        button: {
          icon: 'fas-up-right-from-square',
          label: 'core.openinbrowser',
          action: async (event) => {
            // Keeps the tap from reaching surrounding elements, whose own handlers could react to
            // it too.
            stop(event);
            await CoreSites.getRequiredCurrentSite().openInBrowserWithAutoLogin(url);
          },
        },
      }),
    };
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreCourseUnsupportedModuleComponent;
  }

  displayRefresherInSingleActivity(): boolean {
    return true;
  }

  async openActivityPage(
    module: CoreCourseModuleData,
    courseId: number,
    options: CoreNavigationOptions = {},
  ): Promise<void> {
    // The module comes last, so it replaces a "module" among the caller's params; the caller's
    // other params are kept. Module 15 of course 2 opens at "course/2/15/module-preview".
    const params = { ...options.params, module };
    await CoreNavigator.navigateToSitePath(`course/${courseId}/${module.id}/module-preview`, { ...options, params });
  }
}

export const CoreCourseModuleDefaultHandler = makeSingletonProxy(CoreCourseModuleDefaultHandlerService);

function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
