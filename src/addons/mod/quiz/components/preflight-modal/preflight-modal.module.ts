import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModQuizPreflightModalComponent } from './preflight-modal';

export { AddonModQuizPreflightModalComponent };

/** On its own, as downloads ask as well, without a page of the quiz. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonModQuizPreflightModalComponent],
  exports: [AddonModQuizPreflightModalComponent],
})
export class AddonModQuizPreflightModalModule {}
