import { NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonUserProfileFieldComponentsModule } from '../../components.module';
import { AddonUserProfileFieldTextareaComponent } from './textarea';

export { AddonUserProfileFieldTextareaComponent } from './textarea';

/** Apart from the other types, as it brings the editor. */
@NgModule({
  imports: [CoreSharedModule, CoreEditorComponentsModule, AddonUserProfileFieldComponentsModule],
  declarations: [AddonUserProfileFieldTextareaComponent],
})
export class AddonUserProfileFieldTextareaComponentModule {}
