/*
 * Gathers the display components that the competency pages share. One array feeds both
 * declarations and exports, so whatever is added there reaches the importing modules.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCompetencyActivitiesComponent } from './activities/activities';
import { AddonCompetencyPathComponent } from './path/path';

const COMPONENTS = [AddonCompetencyActivitiesComponent, AddonCompetencyPathComponent];

@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class AddonCompetencyComponentsModule {}
