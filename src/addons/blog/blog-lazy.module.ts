/*
 * Brings the page of blog entries together with the routes that lead to it. The blog module
 * imports it when such a route is first opened.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreCommentsComponentsModule } from '@/core/features/comments/components/components.module';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { ADDON_BLOG_PAGE_NAME } from './constants';
import { AddonBlogEntriesPage } from './pages/entries/entries';

/**
 * The page isn't standalone, so whatever its template uses must be imported here. The tab root
 * carries the same name as the path under which the blog module mounts these routes.
 */
@NgModule({
  imports: [
    CoreSharedModule,
    CoreCommentsComponentsModule,
    CoreMainMenuComponentsModule,
    CoreTagComponentsModule,
    RouterModule,
  ],
  providers: [
    buildRoutes(() =>
      buildTabMainRoutes({ component: AddonBlogEntriesPage, data: { mainMenuTabRoot: ADDON_BLOG_PAGE_NAME } }),
    ),
  ],
  declarations: [AddonBlogEntriesPage],
})
export class AddonBlogLazyModule {}
