import { Component } from '@angular/core';
import { AddonModDataFieldMenuComponent } from '../../menu/component/menu';

@Component({
  selector: 'addon-mod-data-field-radiobutton',
  templateUrl: '../../menu/component/menu.html',
  standalone: false,
})
export class AddonModDataFieldRadiobuttonComponent extends AddonModDataFieldMenuComponent {
  override readonly interface = 'alert';
}
