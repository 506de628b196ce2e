/*
 * Declares and exports the textarea component, so that the templates of modules importing this one
 * can use it; the two imported modules serve the component's own template and are not passed on.
 */
import { NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { AddonModDataInputFrameModule } from '../../components/input-frame/input-frame.module';
import { AddonModDataFieldTextareaComponent } from './component/textarea';

export { AddonModDataFieldTextareaComponent };

@NgModule({
  imports: [AddonModDataInputFrameModule, CoreEditorComponentsModule],
  declarations: [AddonModDataFieldTextareaComponent],
  exports: [AddonModDataFieldTextareaComponent],
})
export class AddonModDataFieldTextareaModule {}
