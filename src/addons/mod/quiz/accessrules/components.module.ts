import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModQuizAccessOfflineAttemptsComponent } from './offlineattempts/component';
import { AddonModQuizAccessPasswordComponent } from './password/component';
import { AddonModQuizAccessTimeLimitComponent } from './timelimit/component';

const COMPONENTS = [
  AddonModQuizAccessOfflineAttemptsComponent,
  AddonModQuizAccessPasswordComponent,
  AddonModQuizAccessTimeLimitComponent,
];

/** What access rules ask the user. */
@NgModule({ declarations: COMPONENTS, imports: [CoreSharedModule], exports: COMPONENTS })
export class AddonModQuizAccessRulesComponentsModule {}

// The app imports the components through this file: this also loads the module above, which declares the elements of
// their templates.
export {
  AddonModQuizAccessOfflineAttemptsComponent,
  AddonModQuizAccessPasswordComponent,
  AddonModQuizAccessTimeLimitComponent,
};
