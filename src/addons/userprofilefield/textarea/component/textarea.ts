import { Component, NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreUserProfileFieldBaseComponent } from '@/core/features/user/classes/base-profilefield-component';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonUserProfileFieldComponentsModule } from '../../components.module';

/** A longer text. */
@Component({
  selector: 'addon-user-profile-field-textarea',
  templateUrl: './textarea.html',
  standalone: false,
})
export class AddonUserProfileFieldTextareaComponent extends CoreUserProfileFieldBaseComponent {}

/** Apart from the other types, as it brings the editor. */
@NgModule({
  imports: [CoreSharedModule, CoreEditorComponentsModule, AddonUserProfileFieldComponentsModule],
  declarations: [AddonUserProfileFieldTextareaComponent],
})
export class AddonUserProfileFieldTextareaComponentModule {}
