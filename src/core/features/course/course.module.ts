/*
 * Connects courses to the rest of the app at startup. It registers the lazily loaded pages, the
 * database schemas, the cron and tag area handlers, and listeners that keep course progress up to
 * date. The pages and the progress code are imported only when first needed, while the services
 * named in the initializer are part of the startup code.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { COURSE_CONTENTS_TAB, CoreCourseIndexRoutingModule, matchCoursePages } from './course-routing.module';
import { CoreCourseFormatModule } from './format/formats.module';
import { CoreCourse } from './services/course';
import { CoreCourseModulePrefetchDelegate } from './services/course-module-prefetch-delegate';
import { COURSE_SCHEMAS } from './services/database';
import { CoreCourseTagAreaHandler } from './services/handlers/course-tag-area';
import { CoreCourseLogCronHandler } from './services/handlers/log-cron';
import { CoreCourseModulesTagAreaHandler } from './services/handlers/modules-tag-area';
import { CoreCourseSyncCronHandler } from './services/handlers/sync-cron';

/**
 * Updates the progress in lists of courses when activities are completed. If that fails, the old progress is shown,
 * which does no harm.
 */
function followProgress(): void {
  // Loaded with the first event. Later calls get the same module instance, as `import()` caches
  // it.
  const services = () => import('./services/course-progress');
  CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, async ({ completion, changed }) => {
    // Only an explicit `false` skips the update; an event without `changed` counts as a change.
    if (changed !== false) await CoreUtils.ignoreErrors((await services()).changeCourseProgress(completion));
  });
  CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, async ({ courseId }) => {
    // There is no completion to calculate with here, only a course id, so the progress is read
    // instead.
    await CoreUtils.ignoreErrors((await services()).readCourseProgress(courseId));
  });
}

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        matcher: matchCoursePages,
        // The matcher has already consumed "course" and each "deep" after it. Of
        // "course/deep/5/contents", the lazy module gets "5/contents".
        loadChildren: async () => (await import('./course-lazy.module')).CoreCourseLazyModule,
      },
    ]),
    CoreCourseIndexRoutingModule.forChild([
      {
        path: COURSE_CONTENTS_TAB,
        loadChildren: async () => (await import('./course-contents-lazy.module')).CoreCourseContentsLazyModule,
      },
    ]),
    CoreCourseFormatModule,
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: COURSE_SCHEMAS, multi: true },
    provideAppInitializer(() => {
      // Nothing is returned from this callback, so Angular doesn't hold back the start of the app
      // for work that these calls leave running.
      CoreCronDelegate.register(CoreCourseSyncCronHandler);
      CoreCronDelegate.register(CoreCourseLogCronHandler);
      CoreTagAreaDelegate.registerHandler(CoreCourseTagAreaHandler);
      CoreTagAreaDelegate.registerHandler(CoreCourseModulesTagAreaHandler);
      CoreCourse.initialize();
      followProgress();
      CoreCourseModulePrefetchDelegate.initialize();
    }),
  ],
})
export class CoreCourseModule {}
