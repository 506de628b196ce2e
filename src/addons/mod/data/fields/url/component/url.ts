import { Component } from '@angular/core';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import type { AddonModDataEntryContent } from '../../../types';

@Component({ selector: 'addon-mod-data-field-url', templateUrl: './url.html', standalone: false })
export class AddonModDataFieldUrlComponent extends AddonModDataFieldPluginBaseComponent {
  /** Whether the address can be followed. */
  autoLink = false;
  displayValue = '';

  protected override init(): void {
    if (this.inputMode) this.addControl(controlName(this.field), this.value?.content);
  }

  protected override updateValue(value?: AddonModDataEntryContent): void {
    super.updateValue(value);
    if (this.displayMode) this.calculateShowListData();
  }

  protected calculateShowListData(): void {
    const { field: { param1, param2 }, value } = this;
    if (!value?.content) return;
    const text = param2 || value.content1;
    this.autoLink = parseInt(param1 ?? '', 10) === 1;
    this.displayValue = this.autoLink && text ? text : value.content;
  }
}
