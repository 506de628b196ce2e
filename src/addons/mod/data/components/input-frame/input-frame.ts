import { Component, Input } from '@angular/core';
import type { AddonModDataFieldPluginBaseComponent } from '../../classes/base-field-plugin-component';

/** The frame of a field's input. Shows whether the field is required, and its error message. */
@Component({
  selector: 'addon-mod-data-input-frame',
  template: `
    <ng-content></ng-content>
    @if (owner.editMode && owner.field.required) {
      <span class="addon-data-required" [core-mark-required]="true"></span>
    }
    @if (owner.editMode && owner.error) {
      <core-input-errors
        class="addon-data-error"
        [control]="owner.control"
        [errorText]="owner.error"
      ></core-input-errors>
    }
  `,
  styleUrl: './input-frame.scss',
  standalone: false,
})
export class AddonModDataInputFrameComponent {
  /** The component that shows the field. */
  @Input({ required: true }) owner!: AddonModDataFieldPluginBaseComponent;
}
