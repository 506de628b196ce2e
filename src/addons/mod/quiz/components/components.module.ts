import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModQuizAttemptsTableComponent } from './attempts-table/attempts-table';
import { AddonModQuizAutoSaveErrorComponent } from './auto-save-error/auto-save-error';
import { AddonModQuizIndexComponent } from './index/index';
import { AddonModQuizNavigationModalComponent } from './navigation-modal/navigation-modal';
import { AddonModQuizPreflightModalModule } from './preflight-modal/preflight-modal.module';

const COMPONENTS = [
  AddonModQuizIndexComponent,
  AddonModQuizAttemptsTableComponent,
  AddonModQuizAutoSaveErrorComponent,
  AddonModQuizNavigationModalComponent,
];

@NgModule({
  imports: [CoreCourseActivityComponentsModule, AddonModQuizPreflightModalModule],
  declarations: COMPONENTS,
  exports: [...COMPONENTS, AddonModQuizPreflightModalModule],
})
export class AddonModQuizComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModQuizIndexComponent };
