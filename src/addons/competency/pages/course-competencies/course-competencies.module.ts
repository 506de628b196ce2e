import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCompetencyComponentsModule } from '../../components/components.module';
import { AddonCompetencyCourseCompetenciesPage } from './course-competencies';

/** The competencies of a course, as a tab and as a page of its own. */
@NgModule({
  imports: [CoreSharedModule, AddonCompetencyComponentsModule],
  declarations: [AddonCompetencyCourseCompetenciesPage],
})
export class AddonCompetencyCourseCompetenciesPageModule {}
