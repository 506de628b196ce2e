/*
 * Lets the reconnect page be loaded on its own; its child path is empty, so the route that loads
 * this module decides the address.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreLoginComponentsModule } from '../../components/components.module';
import { CoreLoginReconnectPage } from './reconnect';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreLoginComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreLoginReconnectPage }]),
  ],
  declarations: [CoreLoginReconnectPage],
})
export class CoreLoginReconnectLazyModule {}
