/*
 * Bundles the dialog for choosing an account into an Angular module and also exports its class, so
 * that importers can use both.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreContentLinksChooseSiteModalComponent } from './choose-site-modal/choose-site-modal';

export { CoreContentLinksChooseSiteModalComponent };

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreContentLinksChooseSiteModalComponent],
  exports: [CoreContentLinksChooseSiteModalComponent],
})
export class CoreContentLinksComponentsModule {}
