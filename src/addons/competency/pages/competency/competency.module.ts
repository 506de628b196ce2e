import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCompetencyComponentsModule } from '../../components/components.module';
import { AddonCompetencyCompetencyPage } from './competency';

/** The page of a competency, for plans and courses. */
@NgModule({
  imports: [CoreSharedModule, AddonCompetencyComponentsModule],
  declarations: [AddonCompetencyCompetencyPage],
})
export class AddonCompetencyCompetencyPageModule {}
