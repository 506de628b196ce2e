/*
 * Shows radio button fields with the logic and template of the menu, so options and control are
 * set up there.
 */
import { Component, NgModule } from '@angular/core';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import { AddonModDataFieldMenuComponent } from '../../menu/component/menu';

@Component({
  selector: 'addon-mod-data-field-radiobutton',
  templateUrl: '../../menu/component/menu.html',
  standalone: false,
})
export class AddonModDataFieldRadiobuttonComponent extends AddonModDataFieldMenuComponent {
  /**
   * The one difference in behaviour from the menu, which uses an action sheet. The shared template
   * has to work with both.
   */
  override readonly interface = 'alert';
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldRadiobuttonComponent] })
export class AddonModDataFieldRadiobuttonModule {}
