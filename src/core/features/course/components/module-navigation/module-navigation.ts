import { Component, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { continueFrom } from '@/core/singletons/dom/focus';
import { CoreEvents } from '@/core/singletons/events';
import { CORE_COURSE_CONTENTS_HOST } from '../../classes/contents-host';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';
import { isViewable } from '../course-format/sections';

/** How long a tap on "next" waits for new data of the course, in milliseconds. */
const PATIENCE = 3000;

/** An activity and the section that it is in. */
interface Place {
  module: CoreCourseModuleData;
  section: CoreCourseSection;
}

/** Two buttons at the bottom of an activity, which open the previous and the next activity of the course. */
@Component({
  selector: 'core-course-module-navigation',
  templateUrl: './module-navigation.html',
  styleUrl: './module-navigation.scss',
  host: { '[hidden]': 'isAlone' },
  standalone: false,
})
export class CoreCourseModuleNavigationComponent implements OnInit, OnDestroy {
  @Input() courseId!: number;
  @Input() currentModuleId!: number;

  loaded = false;
  nextModule?: CoreCourseModuleData;
  nextModuleSection?: CoreCourseSection;
  previousModule?: CoreCourseModuleData;
  previousModuleSection?: CoreCourseSection;
  /** Whether the course consists of this activity only. */
  readonly isAlone = !!inject(CORE_COURSE_CONTENTS_HOST, { optional: true });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly viewedObserver = CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, ({ courseId }) => {
    if (courseId !== this.courseId) return;
    // completing this activity may have made another one available
    void CoreUtils.ignoreErrors(
      this.setNextAndPreviousModules(CoreSitesReadingStrategy.PREFER_NETWORK, !this.nextModule, !this.previousModule),
    );
  });

  async ngOnInit(): Promise<void> {
    // if this fails, the buttons are not shown
    await CoreUtils.ignoreErrors(this.setNextAndPreviousModules(CoreSitesReadingStrategy.PREFER_CACHE));
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.viewedObserver.off();
  }

  /** Opens the next or the previous activity, which replaces this one. */
  async goToActivity(next = true): Promise<void> {
    if (!this.loaded) return;

    const loading = await CoreDomUtils.showModalLoading();
    const search = CoreUtils.ignoreErrors(
      this.setNextAndPreviousModules(CoreSitesReadingStrategy.PREFER_NETWORK, next, !next),
    );
    const isKnown = !!(next ? this.nextModule : this.previousModule);
    await (isKnown ? Promise.race([search, CoreUtils.wait(PATIENCE)]) : search);
    await loading.dismiss();

    const module = next ? this.nextModule : this.previousModule;
    const section = next ? this.nextModuleSection : this.previousModuleSection;
    if (!module) {
      void CoreDomUtils.showErrorModal(
        next ? 'core.course.nextactivitynotfound' : 'core.course.previousactivitynotfound',
        true,
      );
      return;
    }

    const { courseId } = this;
    const outlet = this.element.closest('ion-router-outlet');
    const options: CoreNavigationOptions = { replace: true, animationDirection: next ? 'forward' : 'back' };
    if (CoreCourseHelper.canUserViewModule(module)) {
      await CoreCourseModuleDelegate.openActivityPage(module.modname, module, courseId, options);
    } else {
      await CoreNavigator.navigateToSitePath(`course/${courseId}/${module.id}/module-preview`, {
        ...options,
        params: { module, section },
      });
    }
    // keyboards would go on with what comes after this page, which is gone
    void continueFrom(outlet?.lastElementChild as HTMLElement | null);
  }

  /** Finds the activities before and after this one that the user can open. */
  private async setNextAndPreviousModules(
    readingStrategy: CoreSitesReadingStrategy,
    next = true,
    previous = true,
  ): Promise<void> {
    if (this.isAlone || (!next && !previous)) return;
    const preSets = CoreSites.getReadingStrategyPreSets(readingStrategy);
    const sections = (await CoreCourse.getSections(this.courseId, false, true, preSets)).filter(isViewable);

    const places = sections.flatMap((section) => section.modules.map((module): Place => ({ module, section })));
    const current = places.findIndex(({ module }) => module.id === this.currentModuleId);
    if (current < 0) return;
    if (next)
      ({ module: this.nextModule, section: this.nextModuleSection } =
        places.slice(current + 1).find(isAvailable) ?? {});
    if (previous)
      ({ module: this.previousModule, section: this.previousModuleSection } =
        places.slice(0, current).findLast(isAvailable) ?? {});
    this.element.classList.toggle('empty', !this.nextModule && !this.previousModule);
  }
}

/** Whether the user can go to an activity. If it isn't available yet, its preview opens and says why. */
function isAvailable({ module }: Place): boolean {
  return !CoreCourseHelper.isModuleStealth(module) && CoreCourse.moduleHasView(module);
}
