/*
 * Connects the feature to the app by adding its pages to the routes of the main menu and of
 * courses, and by registering its handlers at the start. In a course, one path has two meanings:
 * isCourseTab decides whether it is the tab, and otherwise toParticipant sends requests about
 * another user on to a path with that user in it. The pages load lazily, the handlers come with
 * the module.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { isCourseTab, toParticipant } from './classes/course-routes';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE, ADDON_COMPETENCY_LEARNING_PLANS_PAGE } from './constants';
import { AddonCompetencyCompetencyLinkHandler } from './services/handlers/competency-link';
import { AddonCompetencyCourseOptionHandler } from './services/handlers/course-option';
import { AddonCompetencyPlanLinkHandler } from './services/handlers/plan-link';
import { AddonCompetencyPlansLinkHandler } from './services/handlers/plans-link';
import { AddonCompetencyPushClickHandler } from './services/handlers/push-click';
import { AddonCompetencyUserHandler } from './services/handlers/user';
import { AddonCompetencyUserCompetencyLinkHandler } from './services/handlers/user-competency-link';

/**
 * Used by both siblings, so the pages are the same whether or not the path names a user.
 */
const loadDetails = async () => (await import('./course-details-lazy.module')).AddonCompetencyCourseDetailsLazyModule;

/**
 * The sibling's guard must run again when only the query changes, as userId comes in there. With
 * the router's default, going from the user's own competencies to those of user 8 would skip
 * toParticipant.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_COMPETENCY_LEARNING_PLANS_PAGE,
        loadChildren: async () => (await import('./learning-plans-lazy.module')).AddonCompetencyLearningPlansLazyModule,
      },
    ]),
    CoreCourseIndexRoutingModule.forChild({
      children: [
        {
          path: ADDON_COMPETENCY_COMPETENCIES_PAGE,
          canMatch: [isCourseTab],
          // The router asks canMatch before it loads anything, so this module isn't fetched when
          // the guard refuses.
          loadChildren: async () =>
            (await import('./course-contents-lazy.module')).AddonCompetencyCourseContentsLazyModule,
        },
      ],
      siblings: [
        {
          path: ADDON_COMPETENCY_COMPETENCIES_PAGE,
          canActivate: [toParticipant],
          runGuardsAndResolvers: 'paramsOrQueryParamsChange',
          loadChildren: loadDetails,
        },
        { path: `${PARTICIPANTS_PAGE_NAME}/:userId/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`, loadChildren: loadDetails },
      ],
    }),
  ],
  providers: [
    provideAppInitializer(() => {
      // An initializer runs before the first component is created, so the handlers are known by
      // the time a page, a link or a tap needs them.
      CoreContentLinksDelegate.registerHandler(AddonCompetencyCompetencyLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonCompetencyPlanLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonCompetencyPlansLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonCompetencyUserCompetencyLinkHandler);
      CoreUserDelegate.registerHandler(AddonCompetencyUserHandler);
      CoreCourseOptionsDelegate.registerHandler(AddonCompetencyCourseOptionHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonCompetencyPushClickHandler);
    }),
  ],
})
export class AddonCompetencyModule {}
