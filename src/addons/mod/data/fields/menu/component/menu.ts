import { Component, NgModule } from '@angular/core';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';

@Component({ selector: 'addon-mod-data-field-menu', templateUrl: './menu.html', standalone: false })
export class AddonModDataFieldMenuComponent extends AddonModDataFieldPluginBaseComponent {
  options: string[] = [];
  /** How the options are shown. */
  readonly interface: 'action-sheet' | 'alert' = 'action-sheet';

  protected override init(): void {
    if (this.displayMode) return;
    // other characters at the end of a line are kept, as the site compares the whole text
    this.options = (this.field.param1 ?? '').split('\n');
    this.addControl(controlName(this.field), this.value?.content);
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldMenuComponent] })
export class AddonModDataFieldMenuModule {}
