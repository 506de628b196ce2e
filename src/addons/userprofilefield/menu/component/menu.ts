/*
 * Offers the choices of a menu field, which the site sends as lines of one text.
 */
import { Component } from '@angular/core';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';
import type { CoreUserProfileField } from '@/core/features/user/types';

@Component({
  selector: 'addon-user-profile-field-menu',
  templateUrl: './menu.html',
  standalone: false,
})
export class AddonUserProfileFieldMenuComponent extends CoreUserProfileFieldBaseComponent {
  options: string[] = [];

  protected override initForEdit(field: CoreUserProfileField): void {
    super.initForEdit(field);
    // `\r\n` comes first in the pattern, so 'A\r\nB' gives two options without an empty one
    // between them.
    this.options = field.param1 ? String(field.param1).split(/\r\n|\r|\n/) : [];
  }
}
