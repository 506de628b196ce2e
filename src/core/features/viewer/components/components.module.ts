/*
 * Declares the two viewer components and exports them for the templates of modules that import
 * this one. Both classes can also be imported from here by code.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreViewerImageComponent } from './image/image';
import { CoreViewerTextComponent } from './text/text';

export { CoreViewerImageComponent } from './image/image';
export { CoreViewerTextComponent } from './text/text';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreViewerImageComponent, CoreViewerTextComponent],
  exports: [CoreViewerImageComponent, CoreViewerTextComponent],
})
export class CoreViewerComponentsModule {}
