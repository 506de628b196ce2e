import { Component } from '@angular/core';
import type { AddonModDataEntryContent } from '../../../types';
import { AddonModDataFieldTextComponent } from '../../text/component/text';

@Component({ selector: 'addon-mod-data-field-url', templateUrl: './url.html', standalone: false })
export class AddonModDataFieldUrlComponent extends AddonModDataFieldTextComponent {
  /** Whether the address can be followed. */
  autoLink = false;
  displayValue = '';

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
