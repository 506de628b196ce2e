/*
 * Shows a multimenu field with the logic and the template of the check boxes, under a selector of
 * its own. A change to that template or to the parent class affects both types of fields.
 */
import { Component, NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import { AddonModDataFieldCheckboxComponent } from '../../checkbox/component/checkbox';

@Component({
  selector: 'addon-mod-data-field-multimenu',
  templateUrl: '../../checkbox/component/checkbox.html',
  standalone: false,
})
export class AddonModDataFieldMultimenuComponent extends AddonModDataFieldCheckboxComponent {}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldMultimenuComponent] })
export class AddonModDataFieldMultimenuModule {}
