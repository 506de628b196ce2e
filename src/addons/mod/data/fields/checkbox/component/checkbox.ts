/*
 * Shows the check box field in an entry, a form or a search. `init` splits `param1` into options
 * by line and adds the form controls, but leaves before both in display mode. The `allreq` control
 * is added for a search, and its setter also copies the choice to `searchFields` if there are any.
 */
import { Component, NgModule } from '@angular/core';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';

@Component({ selector: 'addon-mod-data-field-checkbox', templateUrl: './checkbox.html', standalone: false })
export class AddonModDataFieldCheckboxComponent extends AddonModDataFieldPluginBaseComponent {
  options: string[] = [];

  get chosen(): string[] {
    return this.value?.content?.split('##') ?? [];
  }

  /** Whether the search only finds entries that have all of the selected options. */
  get allRequired(): boolean {
    return !!this.getControl('allreq')?.value;
  }

  set allRequired(isRequired: boolean) {
    this.getControl('allreq')?.setValue(isRequired);
    if (this.searchFields) this.searchFields[controlName(this.field, 'allreq')] = isRequired;
  }

  protected override init(): void {
    const { field, searchMode } = this;
    if (this.displayMode) return;
    this.options = (field.param1 ?? '').split(/\r?\n/);
    if (searchMode) this.addControl(controlName(field, 'allreq'));
    // Stored options that the field no longer offers are dropped: content `a##b` with the options
    // `a` and `c` starts as `['a']`.
    this.addControl(
      controlName(field),
      this.chosen.filter((option) => this.options.includes(option)),
    );
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldCheckboxComponent] })
export class AddonModDataFieldCheckboxModule {}
