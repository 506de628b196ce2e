/*
 * Gives a checkbox field a boolean to start with and its own meaning of "required"; the base
 * component does the rest.
 */
import { Component } from '@angular/core';
import { type ValidatorFn, Validators } from '@angular/forms';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { CoreUtils } from '@/core/services/utils';

@Component({ selector: 'addon-user-profile-field-checkbox', templateUrl: './checkbox.html', standalone: false })
export class AddonUserProfileFieldCheckboxComponent extends CoreUserProfileFieldBaseComponent {
  /**
   * The form needs a real boolean: '0' becomes false, '1' true.
   */
  protected override getInitialValue({ defaultdata }: CoreUserProfileField): boolean {
    return CoreUtils.isTrueOrOne(defaultdata);
  }

  /**
   * `Validators.required` would accept false, as it rejects just empty values.
   */
  protected override getRequiredValidator(): ValidatorFn {
    return Validators.requiredTrue;
  }
}
