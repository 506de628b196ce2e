/*
 * Renders a hidden field with the name and value that the handler found in the question, so that
 * it stands among the other fields. Without `behaviourSeenInput`, nothing is rendered. The handler
 * loads this module dynamically.
 */
import { Component, NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonQbehaviourComponent } from '../classes/behaviour-component';

/** Tells the site that the text was on the screen. */
@Component({
  selector: 'addon-qbehaviour-informationitem',
  template:
    '@if (question?.behaviourSeenInput; as seen) { <input type="hidden" [name]="seen.name" [value]="seen.value"> }',
  standalone: false,
})
export class AddonQbehaviourInformationItemComponent extends AddonQbehaviourComponent {}

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonQbehaviourInformationItemComponent],
  exports: [AddonQbehaviourInformationItemComponent],
})
export class AddonQbehaviourInformationItemComponentsModule {}
