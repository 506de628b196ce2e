/*
 * Gives the wiki its routes, one for reading and one for editing, and declares the two pages
 * behind them.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModWikiComponentsModule } from './components/components.module';
import { AddonModWikiEditPage } from './pages/edit/edit';
import { AddonModWikiIndexPage } from './pages/index/index';

/**
 * A path such as `90/9335` is redirected to `90/9335/page/root`, with both ids carried over. The
 * edit page is left only if `CanLeaveGuard` agrees.
 */
const routes: Routes = [
  { path: ':courseId/:cmId', pathMatch: 'full', redirectTo: ':courseId/:cmId/page/root' },
  // each page that is read has a path of its own
  { path: ':courseId/:cmId/page/:hash', component: AddonModWikiIndexPage },
  { path: ':courseId/:cmId/edit', component: AddonModWikiEditPage, canDeactivate: [CanLeaveGuard] },
];

/**
 * `forChild` adds the routes to the router that the app already has, without providing a second
 * one.
 */
@NgModule({
  imports: [
    RouterModule.forChild(routes),
    CoreCourseActivityComponentsModule,
    CoreEditorComponentsModule,
    AddonModWikiComponentsModule,
  ],
  declarations: [AddonModWikiIndexPage, AddonModWikiEditPage],
})
export class AddonModWikiLazyModule {}
