import { Component } from '@angular/core';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';

/** The name that the user has in a social network. */
@Component({
  selector: 'addon-user-profile-field-social',
  templateUrl: '../../text/component/text.html',
  standalone: false,
})
export class AddonUserProfileFieldSocialComponent extends CoreUserProfileFieldBaseComponent {
  readonly inputType = 'text';
  readonly maxLength = null;
}
