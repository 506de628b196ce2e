/*
 * Routes the forum pages for two layouts under the same addresses. On mobile, the pages for a
 * discussion are siblings of the index page and take its place; on tablet, they are its children,
 * so the index page stays while they change.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreScreen } from '@/core/services/screen';
import { AddonModForumComponentsModule } from './components/components.module';
import { AddonModForumIndexPage } from './pages/index/index';

const INDEX_PATH = ':courseId/:cmId';

/**
 * With the prefix ':courseId/:cmId/', the address 5/12/34 opens discussion 34 directly; with '',
 * the parent route has already consumed 5/12. The literal 'new' comes first, since ':discussionId'
 * would match that segment too.
 */
const itemRoutes = (prefix: string): Routes => [
  {
    path: `${prefix}new/:timeCreated`,
    loadChildren: async () => (await import('./new-discussion-lazy.module')).AddonModForumNewDiscussionLazyModule,
  },
  {
    path: `${prefix}:discussionId`,
    loadChildren: async () => (await import('./discussion-lazy.module')).AddonModForumDiscussionLazyModule,
  },
];

@NgModule({
  imports: [RouterModule, CoreCourseActivityComponentsModule, AddonModForumComponentsModule],
  providers: [
    buildRoutes(() => [
      ...conditionalRoutes(
        [{ path: INDEX_PATH, component: AddonModForumIndexPage }, ...itemRoutes(`${INDEX_PATH}/`)],
        () => CoreScreen.isMobile,
      ),
      ...conditionalRoutes(
        [{ path: INDEX_PATH, component: AddonModForumIndexPage, children: itemRoutes('') }],
        () => CoreScreen.isTablet,
      ),
    ]),
  ],
  declarations: [AddonModForumIndexPage],
})
export class AddonModForumLazyModule {}
