/*
 * Declares the web page viewer and gives it the route `iframe`, relative to the path under which
 * this module is loaded.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreViewerIframePage } from './pages/iframe/iframe';

@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild([{ path: 'iframe', component: CoreViewerIframePage }])],
  declarations: [CoreViewerIframePage],
})
export class CoreViewerLazyModule {}
