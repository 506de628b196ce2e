import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCompetencyComponentsModule } from '../../components/components.module';
import { AddonCompetencyCompetencySummaryPage } from './competency-summary';

/** What a competency is, for plans and courses. */
@NgModule({
  imports: [CoreSharedModule, AddonCompetencyComponentsModule],
  declarations: [AddonCompetencyCompetencySummaryPage],
})
export class AddonCompetencyCompetencySummaryPageModule {}
