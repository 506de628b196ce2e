import { Component } from '@angular/core';
import { AddonModDataFieldTextComponent } from '../../text/component/text';

@Component({ selector: 'addon-mod-data-field-number', templateUrl: './number.html', standalone: false })
export class AddonModDataFieldNumberComponent extends AddonModDataFieldTextComponent {}
