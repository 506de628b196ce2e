/*
 * Holds the pages of a chat. The index and the room have one route each, while the past sessions
 * have two layouts, of which the screen size picks one. On a phone the messages of a session are a
 * page of their own, and on a tablet they are a child route of the list, so that both can be seen
 * together.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreScreen } from '@/core/services/screen';
import { AddonModChatComponentsModule } from './components/components.module';
import { AddonModChatChatPage } from './pages/chat/chat';
import { AddonModChatIndexPage } from './pages/index/index';
import { AddonModChatSessionMessagesPage } from './pages/session-messages/session-messages';
import { AddonModChatSessionsPage } from './pages/sessions/sessions';

const SESSIONS_PATH = ':courseId/:cmId/sessions';
/**
 * Has to match what getItemPath of the sessions source builds, such as 1700000000/1700003600.
 */
const SESSION_PATH = ':sessionStart/:sessionEnd';

/**
 * Only the room has a guard: it runs before the page is left and can keep the user there.
 */
const routes = (): Routes => [
  { path: ':courseId/:cmId', component: AddonModChatIndexPage },
  { path: ':courseId/:cmId/chat', component: AddonModChatChatPage, canDeactivate: [CanLeaveGuard] },
  ...conditionalRoutes(
    [
      { path: SESSIONS_PATH, component: AddonModChatSessionsPage },
      { path: `${SESSIONS_PATH}/${SESSION_PATH}`, component: AddonModChatSessionMessagesPage },
    ],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [
      {
        path: SESSIONS_PATH,
        component: AddonModChatSessionsPage,
        children: [{ path: SESSION_PATH, component: AddonModChatSessionMessagesPage }],
      },
    ],
    () => CoreScreen.isTablet,
  ),
];

@NgModule({
  imports: [RouterModule, CoreCourseActivityComponentsModule, AddonModChatComponentsModule],
  providers: [buildRoutes(routes)],
  declarations: [
    AddonModChatIndexPage,
    AddonModChatChatPage,
    AddonModChatSessionsPage,
    AddonModChatSessionMessagesPage,
  ],
})
export class AddonModChatLazyModule {}
