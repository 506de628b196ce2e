/*
 * Provides the control for a line of text, and is also the base of the components for numbers and
 * formatted texts that reuse or replace its setup.
 */
import { Component, NgModule } from '@angular/core';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';

@Component({ selector: 'addon-mod-data-field-text', templateUrl: './text.html', standalone: false })
export class AddonModDataFieldTextComponent extends AddonModDataFieldPluginBaseComponent {
  protected override init(): void {
    // The control starts with the stored text, if any. Outside input mode, none is needed.
    if (this.inputMode) this.addControl(controlName(this.field), this.value?.content);
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldTextComponent] })
export class AddonModDataFieldTextModule {}
