/*
 * Connects the grades feature to the app: it adds its routes to the main menu tabs and the course
 * pages, and registers its handlers with the delegates for users, links and course tabs. The pages
 * are loaded lazily, when one of their routes is first opened. Route data carries the origin of a
 * page, from which `createSwipeManager` later works out where a swipe leads.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CoreScreen } from '@/core/services/screen';
import { GRADES_PAGE_NAME, GRADES_PARTICIPANTS_PAGE_NAME } from './constants';
import { CoreGradesCourseOptionHandler } from './services/handlers/course-option';
import { CoreGradesCourseParticipantsOptionHandler } from './services/handlers/course-participants-option';
import { CoreGradesOverviewLinkHandler } from './services/handlers/overview-link';
import { CoreGradesReportLinkHandler } from './services/handlers/report-link';
import { CoreGradesUserHandler } from './services/handlers/user';
import { CoreGradesUserLinkHandler } from './services/handlers/user-link';

/**
 * Shared by the routes that show one person's grades in one course: the course tab, the page of a
 * participant, and the participant's grades on mobile screens. They differ only in their paths and
 * data.
 */
const loadCourse = async () => (await import('./course-lazy.module')).CoreGradesCourseLazyModule;

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: GRADES_PAGE_NAME,
        // The data beside this applies to the whole list of courses, so swiping on a course page
        // opened from it leads to the next course.
        loadChildren: async () => (await import('./courses-lazy.module')).CoreGradesCoursesLazyModule,
        data: { swipeManagerSource: 'courses' },
      },
    ]),
    CoreCourseIndexRoutingModule.forChild({
      children: [
        { path: GRADES_PAGE_NAME, loadChildren: loadCourse },
        {
          path: GRADES_PARTICIPANTS_PAGE_NAME,
          // This route is a child of the course page. On mobile screens, a single participant's
          // grades are a sibling of the course page instead, and that route repeats the swipe data
          // because it doesn't pass through this lazy module.
          loadChildren: async () =>
            (await import('./course-participants-lazy.module')).CoreGradesCourseParticipantsLazyModule,
        },
      ],
      siblings: [
        { path: `${PARTICIPANTS_PAGE_NAME}/:userId/${GRADES_PAGE_NAME}`, loadChildren: loadCourse },
        ...conditionalRoutes(
          [
            {
              path: `${GRADES_PARTICIPANTS_PAGE_NAME}/:userId`,
              loadChildren: loadCourse,
              data: { swipeManagerSource: 'participants' },
            },
          ],
          () => CoreScreen.isMobile,
        ),
      ],
    }),
  ],
  providers: [
    provideAppInitializer(() => {
      // Registration happens while the app starts, so the delegates know these handlers without
      // any grades page having been opened.
      CoreUserDelegate.registerHandler(CoreGradesUserHandler);
      CoreContentLinksDelegate.registerHandler(CoreGradesReportLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreGradesUserLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreGradesOverviewLinkHandler);
      CoreCourseOptionsDelegate.registerHandler(CoreGradesCourseOptionHandler);
      CoreCourseOptionsDelegate.registerHandler(CoreGradesCourseParticipantsOptionHandler);
    }),
  ],
})
export class CoreGradesModule {}
