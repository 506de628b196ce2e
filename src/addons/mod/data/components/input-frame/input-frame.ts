import { Component, Input } from '@angular/core';
import type { AddonModDataFieldPluginBaseComponent } from '../../classes/base-field-plugin-component';

/** What stands around the input of every field: a mark when something has to be entered, and what was wrong with it. */
@Component({
  selector: 'addon-mod-data-input-frame',
  template: `
    <ng-content></ng-content>
    @if (owner.editMode && owner.field.required) {
      <span class="addon-data-required" [core-mark-required]="true"></span>
    }
    @if (owner.editMode && owner.error) {
      <core-input-errors class="addon-data-error" [control]="owner.control" [errorText]="owner.error"></core-input-errors>
    }
  `,
  styleUrl: './input-frame.scss',
  standalone: false,
})
export class AddonModDataInputFrameComponent {
  /** The component that draws the field. */
  @Input({ required: true }) owner!: AddonModDataFieldPluginBaseComponent;
}
