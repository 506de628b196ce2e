import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModQuizAccessOfflineAttemptsComponent } from './offlineattempts/component';
import { AddonModQuizAccessPasswordComponent } from './password/component';
import { AddonModQuizAccessTimeLimitComponent } from './timelimit/component';

const COMPONENTS = [AddonModQuizAccessOfflineAttemptsComponent, AddonModQuizAccessPasswordComponent, AddonModQuizAccessTimeLimitComponent];

/** What access rules ask the user. */
@NgModule({ declarations: COMPONENTS, imports: [CoreSharedModule], exports: COMPONENTS })
export class AddonModQuizAccessRulesComponentsModule {}

// Whoever takes a component from here has its module as well, without which its template would not know its elements.
export { AddonModQuizAccessOfflineAttemptsComponent, AddonModQuizAccessPasswordComponent, AddonModQuizAccessTimeLimitComponent };
