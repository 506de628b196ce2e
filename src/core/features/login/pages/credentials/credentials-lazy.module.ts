/*
 * Declares the credentials page and routes the empty child path to it, so the page shows at
 * whatever path this module is mounted under.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreLoginComponentsModule } from '../../components/components.module';
import { CoreLoginCredentialsPage } from './credentials';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreLoginComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreLoginCredentialsPage }]),
  ],
  declarations: [CoreLoginCredentialsPage],
})
export class CoreLoginCredentialsLazyModule {}
