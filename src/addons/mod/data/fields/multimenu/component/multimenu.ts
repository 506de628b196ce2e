import { Component } from '@angular/core';
import { AddonModDataFieldCheckboxComponent } from '../../checkbox/component/checkbox';

@Component({
  selector: 'addon-mod-data-field-multimenu',
  templateUrl: '../../checkbox/component/checkbox.html',
  standalone: false,
})
export class AddonModDataFieldMultimenuComponent extends AddonModDataFieldCheckboxComponent {}
