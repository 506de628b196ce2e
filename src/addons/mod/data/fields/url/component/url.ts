import { Component, NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import type { AddonModDataEntryContent } from '../../../types';
import { AddonModDataFieldTextComponent } from '../../text/component/text';

@Component({ selector: 'addon-mod-data-field-url', templateUrl: './url.html', standalone: false })
export class AddonModDataFieldUrlComponent extends AddonModDataFieldTextComponent {
  /** Whether the address is shown as a link. */
  autoLink = false;
  displayValue = '';
  href = '';

  protected override updateValue(value?: AddonModDataEntryContent): void {
    super.updateValue(value);
    if (this.displayMode) this.calculateShowListData();
  }

  protected calculateShowListData(): void {
    const {
      field: { param1, param2 },
      value,
    } = this;
    if (!value?.content) return;
    const text = param2 || value.content1;
    this.autoLink = parseInt(param1 ?? '', 10) === 1;
    this.displayValue = this.autoLink && text ? text : value.content;
    this.href = completeAddress(String(value.content));
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldUrlComponent] })
export class AddonModDataFieldUrlModule {}

/**
 * Adds the protocol if the user has left it out. Otherwise, "www.museum.example" would be opened as a page of the site.
 */
const completeAddress = (address: string): string =>
  /^(\/|mailto:|tel:|[a-z][a-z\d+.-]*:\/\/)/i.test(address.trim()) ? address : `https://${address.trim()}`;
