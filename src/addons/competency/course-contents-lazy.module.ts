/*
 * Maps the empty path of a lazy route to the list of a course's competencies. The page is declared
 * in a module of its own, which the routes for separate pages import too, as Angular accepts only
 * one declaration per component.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { AddonCompetencyCourseCompetenciesPage } from './pages/course-competencies/course-competencies';
import { AddonCompetencyCourseCompetenciesPageModule } from './pages/course-competencies/course-competencies.module';

const routes: Routes = [{ path: '', component: AddonCompetencyCourseCompetenciesPage }];

/** The tab of a course with its competencies. */
@NgModule({ imports: [AddonCompetencyCourseCompetenciesPageModule, RouterModule.forChild(routes)] })
export class AddonCompetencyCourseContentsLazyModule {}
