/*
 * Routes a glossary that is opened by course and module id, together with its entries and their
 * form. The routes of the form hold for any screen size, while the list and an entry are arranged
 * by the size of the screen.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreScreen } from '@/core/services/screen';
import { AddonModGlossaryComponentsModule } from './components/components.module';
import { AddonModGlossaryIndexPage } from './pages/index/index';

const INDEX_PATH = ':courseId/:cmId';

const loadEntry = async () => (await import('./entry-lazy.module')).AddonModGlossaryEntryLazyModule;
/**
 * Serves both form routes: the one for a new entry has no entrySlug, the one for a change has.
 */
const loadForm = async () => (await import('./edit-lazy.module')).AddonModGlossaryEditLazyModule;

/**
 * On a phone the entry is a sibling of the index and replaces it; on a tablet it is a child, so
 * the list stays beside it.
 */
@NgModule({
  imports: [RouterModule, CoreCourseActivityComponentsModule, AddonModGlossaryComponentsModule],
  providers: [
    buildRoutes(() => [
      // before the routes of entries, which would take "new" for one
      { path: `${INDEX_PATH}/entry/new`, loadChildren: loadForm },
      { path: `${INDEX_PATH}/entry/:entrySlug/edit`, loadChildren: loadForm },
      ...conditionalRoutes(
        [
          { path: INDEX_PATH, pathMatch: 'full', component: AddonModGlossaryIndexPage },
          { path: `${INDEX_PATH}/entry/:entrySlug`, loadChildren: loadEntry },
        ],
        () => CoreScreen.isMobile,
      ),
      ...conditionalRoutes(
        [
          {
            path: INDEX_PATH,
            component: AddonModGlossaryIndexPage,
            children: [{ path: 'entry/:entrySlug', loadChildren: loadEntry }],
          },
        ],
        () => CoreScreen.isTablet,
      ),
    ]),
  ],
  declarations: [AddonModGlossaryIndexPage],
})
export class AddonModGlossaryLazyModule {}
