/*
 * Takes its logic from the text component, which adds the control in input mode, and brings its
 * own template. The conversion to numbers happens in the handler.
 */
import { Component, NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import { AddonModDataFieldTextComponent } from '../../text/component/text';

@Component({ selector: 'addon-mod-data-field-number', templateUrl: './number.html', standalone: false })
export class AddonModDataFieldNumberComponent extends AddonModDataFieldTextComponent {}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldNumberComponent] })
export class AddonModDataFieldNumberModule {}
