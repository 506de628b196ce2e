/*
 * Declares the component for the choice of a certainty, with the shared module for its template.
 * The handler imports this dynamically, and only for a question in which such a choice was found.
 */
import { Component, NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQbehaviourComponent } from '../classes/behaviour-component';

/** Asks how sure one is of an answer. */
@Component({ selector: 'addon-qbehaviour-deferredcbm', templateUrl: './deferredcbm.html', standalone: false })
export class AddonQbehaviourDeferredCBMComponent extends AddonQbehaviourComponent {}

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonQbehaviourDeferredCBMComponent],
  exports: [AddonQbehaviourDeferredCBMComponent],
})
export class AddonQbehaviourDeferredCBMComponentsModule {}
