/*
 * Builds the routes from the list of learning plans down to the summary of a competency, once for
 * mobile and once for tablets. Mobile has a flat set of full pages, while tablets nest the detail
 * pages in split views. Both use the same paths, so an address stays valid in either layout. The
 * plan pages are declared here; the competency pages come from modules that the course routes
 * import as well.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE, ADDON_COMPETENCY_SUMMARY_PAGE } from './constants';
import { AddonCompetencyCompetenciesPage } from './pages/competencies/competencies';
import { AddonCompetencyCompetenciesPageModule } from './pages/competencies/competencies.module';
import { AddonCompetencyCompetencyPage } from './pages/competency/competency';
import { AddonCompetencyCompetencyPageModule } from './pages/competency/competency.module';
import { AddonCompetencyCompetencySummaryPage } from './pages/competency-summary/competency-summary';
import { AddonCompetencyCompetencySummaryPageModule } from './pages/competency-summary/competency-summary.module';
import { AddonCompetencyPlanPage } from './pages/plan/plan';
import { AddonCompetencyPlanListPage } from './pages/plan-list/plan-list';

/**
 * Path of one plan, such as 3/competencies. The deeper paths extend it: 3/competencies/32 is a
 * competency and 3/competencies/32/summary its summary.
 */
const PLAN = `:planId/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`;
const planPage: Routes = [{ path: PLAN, component: AddonCompetencyPlanPage }];

/**
 * On tablets PLAN occurs twice. The address 2/competencies fits the child of the plan list, while
 * 2/competencies/31 has a segment left over there and goes on to the competencies page with its
 * child. The order matters, because the second entry would also accept the shorter address.
 */
const routes: Routes = [
  ...conditionalRoutes(
    [
      { path: '', pathMatch: 'full', component: AddonCompetencyPlanListPage },
      ...planPage,
      { path: `${PLAN}/:competencyId`, component: AddonCompetencyCompetencyPage },
    ],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [
      { path: '', component: AddonCompetencyPlanListPage, children: planPage },
      {
        path: PLAN,
        component: AddonCompetencyCompetenciesPage,
        children: [{ path: ':competencyId', component: AddonCompetencyCompetencyPage }],
      },
    ],
    () => CoreScreen.isTablet,
  ),
  { path: `${PLAN}/:competencyId/${ADDON_COMPETENCY_SUMMARY_PAGE}`, component: AddonCompetencyCompetencySummaryPage },
];

/**
 * Learning plans and their competencies. Tablets show a plan beside the list of plans, and a competency beside those of
 * its plan.
 */
@NgModule({
  imports: [
    CoreSharedModule,
    RouterModule.forChild(routes),
    AddonCompetencyCompetenciesPageModule,
    AddonCompetencyCompetencyPageModule,
    AddonCompetencyCompetencySummaryPageModule,
  ],
  declarations: [AddonCompetencyPlanListPage, AddonCompetencyPlanPage],
})
export class AddonCompetencyLearningPlansLazyModule {}
