import { Component, Input } from '@angular/core';
import type { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';

/** A field in a profile: its name, and below it the value or what stands inside this element. */
@Component({ selector: 'addon-user-profile-field-entry', templateUrl: './entry.html', standalone: false })
export class AddonUserProfileFieldEntryComponent {
  @Input({ required: true }) owner!: CoreUserProfileFieldBaseComponent;
  /** Whether to show the value as the site has it. */
  @Input() showValue = true;
}
