/*
 * Sets up the input of a text field from the parameters of the site: hidden like a password or
 * not, and how long.
 */
import { Component } from '@angular/core';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { CoreUtils } from '@/core/services/utils';

@Component({
  selector: 'addon-user-profile-field-text',
  templateUrl: './text.html',
  standalone: false,
})
export class AddonUserProfileFieldTextComponent extends CoreUserProfileFieldBaseComponent {
  inputType: 'text' | 'password' = 'text';
  maxLength: number | null = null;

  protected override initForEdit(field: CoreUserProfileField): void {
    super.initForEdit(field);
    this.inputType = CoreUtils.isTrueOrOne(field.param3) ? 'password' : 'text';
    // '30' limits the text to 30 characters. 'abc' gives NaN, which like 0 becomes null: no limit.
    this.maxLength = parseInt(String(field.param2), 10) || null;
  }
}
