/*
 * Connects the addresses of the list, the entry and the edit form of a database to their pages,
 * and brings in the components that these pages use.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreCommentsComponentsModule } from '@/core/features/comments/components/components.module';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreRatingComponentsModule } from '@/core/features/rating/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModDataComponentsCompileModule } from './components/components-compile.module';
import { AddonModDataComponentsModule } from './components/components.module';
import { AddonModDataEditPage } from './pages/edit/edit';
import { AddonModDataEntryPage } from './pages/entry/entry';
import { AddonModDataIndexPage } from './pages/index/index';

const INDEX_PATH = ':courseId/:cmId';

/**
 * The router takes the first route that matches, so the edit routes must stay above the one for an
 * entry. Otherwise 90/9200/edit would open the entry page with 'edit' as its entry id. Both edit
 * routes need the guard, as the form can be left from either.
 */
const ROUTES: Routes = [
  { path: INDEX_PATH, component: AddonModDataIndexPage },
  { path: `${INDEX_PATH}/edit`, component: AddonModDataEditPage, canDeactivate: [CanLeaveGuard] },
  { path: `${INDEX_PATH}/edit/:entryId`, component: AddonModDataEditPage, canDeactivate: [CanLeaveGuard] },
  { path: `${INDEX_PATH}/:entryId`, component: AddonModDataEntryPage },
];

@NgModule({
  imports: [
    RouterModule.forChild(ROUTES),
    CoreCourseActivityComponentsModule,
    CoreCommentsComponentsModule,
    CoreRatingComponentsModule,
    AddonModDataComponentsModule,
    AddonModDataComponentsCompileModule,
  ],
  declarations: [AddonModDataIndexPage, AddonModDataEntryPage, AddonModDataEditPage],
})
export class AddonModDataLazyModule {}
