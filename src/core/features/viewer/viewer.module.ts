/*
 * Adds the route `viewer` to the main menu tabs, and loads its module on the first visit.
 */
import { NgModule } from '@angular/core';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      { path: 'viewer', loadChildren: async () => (await import('./viewer-lazy.module')).CoreViewerLazyModule },
    ]),
  ],
})
export class CoreViewerModule {}
