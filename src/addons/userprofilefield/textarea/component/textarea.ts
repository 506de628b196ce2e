import { Component } from '@angular/core';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';

/** A longer text. */
@Component({
  selector: 'addon-user-profile-field-textarea',
  templateUrl: './textarea.html',
  standalone: false,
})
export class AddonUserProfileFieldTextareaComponent extends CoreUserProfileFieldBaseComponent {}
