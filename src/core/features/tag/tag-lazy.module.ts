/*
 * Declares the pages for tags and the routes to them, with the search as the start page. How the
 * page of one area is reached depends on the kind of screen.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { CORE_TAG_PAGE_NAME } from './constants';
import { CoreTagIndexPage } from './pages/index/index';
import { CoreTagIndexAreaPage } from './pages/index-area/index-area';
import { CoreTagSearchPage } from './pages/search/search';

const area = (path: string): Routes[number] => ({ path, component: CoreTagIndexAreaPage });

/**
 * On a tablet the area is a child route of the index; on a mobile it is a page of its own. The
 * path index/index-area is the same in both cases, so callers need not know the layout. The
 * separate index-area serves links that name an area directly.
 */
const routes = (): Routes => [
  { path: 'search', component: CoreTagSearchPage, data: { mainMenuTabRoot: CORE_TAG_PAGE_NAME } },
  ...conditionalRoutes(
    [{ path: 'index', component: CoreTagIndexPage }, area('index/index-area')],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [{ path: 'index', component: CoreTagIndexPage, children: [area('index-area')] }],
    () => CoreScreen.isTablet,
  ),
  area('index-area'),
  ...buildTabMainRoutes({ redirectTo: 'search', pathMatch: 'full' }),
];

@NgModule({
  imports: [CoreSharedModule, CoreSearchComponentsModule, CoreMainMenuComponentsModule, RouterModule],
  declarations: [CoreTagSearchPage, CoreTagIndexPage, CoreTagIndexAreaPage],
  providers: [buildRoutes(routes)],
})
export class CoreTagLazyModule {}
