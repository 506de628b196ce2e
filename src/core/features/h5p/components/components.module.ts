import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreH5PIframeComponent } from './h5p-iframe/h5p-iframe';
import { CoreH5PPlayerComponent } from './h5p-player/h5p-player';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreH5PIframeComponent, CoreH5PPlayerComponent],
  exports: [CoreH5PIframeComponent, CoreH5PPlayerComponent],
})
export class CoreH5PComponentsModule {}

// Code that creates the component imports it through this file: this also loads the module above, which declares the
// elements of its template.
export { CoreH5PPlayerComponent };
