import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCompetencyComponentsModule } from '../../components/components.module';
import { AddonCompetencyCompetenciesPage } from './competencies';

/** The list of competencies, for plans and courses. */
@NgModule({
  imports: [CoreSharedModule, AddonCompetencyComponentsModule],
  declarations: [AddonCompetencyCompetenciesPage],
})
export class AddonCompetencyCompetenciesPageModule {}
