/*
 * Declares the component that shows a tour, exports it for modules importing this one, and
 * re-exports its class.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserToursUserTourComponent } from './user-tour/user-tour';

export { CoreUserToursUserTourComponent } from './user-tour/user-tour';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreUserToursUserTourComponent],
  exports: [CoreUserToursUserTourComponent],
})
export class CoreUserToursComponentsModule {}
