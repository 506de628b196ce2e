import { Component } from '@angular/core';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';

@Component({ selector: 'addon-mod-data-field-menu', templateUrl: './menu.html', standalone: false })
export class AddonModDataFieldMenuComponent extends AddonModDataFieldPluginBaseComponent {
  options: string[] = [];
  /** How the options come up. */
  readonly interface: 'action-sheet' | 'alert' = 'action-sheet';

  protected override init(): void {
    if (this.displayMode) return;
    this.options = (this.field.param1 ?? '').split('\n'); // the site compares whole texts, with what is left of other line ends
    this.addControl(controlName(this.field), this.value?.content);
  }
}
