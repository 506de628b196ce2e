/*
 * Builds the routes of a course's competencies for two layouts. On mobile the list and a
 * competency are siblings, so each fills the screen; on tablets the competency is a child of the
 * list page, which shows it in its split view. The summary stands outside both conditions and
 * opens as a full page in either layout.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { ADDON_COMPETENCY_SUMMARY_PAGE } from './constants';
import { AddonCompetencyCompetenciesPage } from './pages/competencies/competencies';
import { AddonCompetencyCompetenciesPageModule } from './pages/competencies/competencies.module';
import { AddonCompetencyCompetencyPage } from './pages/competency/competency';
import { AddonCompetencyCompetencyPageModule } from './pages/competency/competency.module';
import { AddonCompetencyCompetencySummaryPage } from './pages/competency-summary/competency-summary';
import { AddonCompetencyCompetencySummaryPageModule } from './pages/competency-summary/competency-summary.module';
import { AddonCompetencyCourseCompetenciesPage } from './pages/course-competencies/course-competencies';
import { AddonCompetencyCourseCompetenciesPageModule } from './pages/course-competencies/course-competencies.module';

/**
 * Used by both layouts, so a competency has the same address in each, such as 12 below the list.
 */
const competencyPage: Routes = [{ path: ':competencyId', component: AddonCompetencyCompetencyPage }];

/**
 * With pathMatch 'full' the mobile list matches only when nothing follows it. The tablet list goes
 * without, as its empty path has to match as a prefix and leave the rest to its child.
 */
const routes: Routes = [
  ...conditionalRoutes(
    [{ path: '', pathMatch: 'full', component: AddonCompetencyCourseCompetenciesPage }, ...competencyPage],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [{ path: '', component: AddonCompetencyCompetenciesPage, children: competencyPage }],
    () => CoreScreen.isTablet,
  ),
  { path: `:competencyId/${ADDON_COMPETENCY_SUMMARY_PAGE}`, component: AddonCompetencyCompetencySummaryPage },
];

/** The competencies of a course on pages of their own, for the user or for a participant. */
@NgModule({
  imports: [
    RouterModule.forChild(routes),
    AddonCompetencyCourseCompetenciesPageModule,
    AddonCompetencyCompetenciesPageModule,
    AddonCompetencyCompetencyPageModule,
    AddonCompetencyCompetencySummaryPageModule,
  ],
})
export class AddonCompetencyCourseDetailsLazyModule {}
