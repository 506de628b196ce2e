import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_COURSECOMPLETION_PAGE_NAME } from './constants';
import { AddonCourseCompletionCourseOptionHandler } from './services/handlers/course-option';
import { AddonCourseCompletionStatusLinkHandler } from './services/handlers/status-link';
import { AddonCourseCompletionUserHandler } from './services/handlers/user';

const ROUTES: Routes = [
  {
    path: ADDON_COURSECOMPLETION_PAGE_NAME,
    loadChildren: async () => (await import('./coursecompletion-lazy.module')).AddonCourseCompletionLazyModule,
  },
];

/** What somebody does in a course may complete it, so that the stored answer is out of date. */
function followActivities(): void {
  const forget = async (courseId: number): Promise<void> => {
    const { AddonCourseCompletion } = await import('./services/coursecompletion');
    // if this fails, the stored answer expires by itself within an hour
    await CoreUtils.ignoreErrors(AddonCourseCompletion.invalidateCourseCompletion(courseId));
  };
  CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => forget(completion.courseId));
  CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, ({ courseId }) => forget(courseId));
}

@NgModule({
  imports: [CoreMainMenuTabRoutingModule.forChild(ROUTES), CoreCourseIndexRoutingModule.forChild(ROUTES)],
  providers: [
    provideAppInitializer(() => {
      CoreUserDelegate.registerHandler(AddonCourseCompletionUserHandler);
      CoreCourseOptionsDelegate.registerHandler(AddonCourseCompletionCourseOptionHandler);
      CoreContentLinksDelegate.registerHandler(AddonCourseCompletionStatusLinkHandler);
      followActivities();
    }),
  ],
})
export class AddonCourseCompletionModule {}
