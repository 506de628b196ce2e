import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSitePluginsComponentsModule } from './components/components.module';
import { CoreSitePluginsModuleIndexPage } from './pages/module-index/module-index';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreSitePluginsComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreSitePluginsModuleIndexPage, canDeactivate: [CanLeaveGuard] }]),
  ],
  declarations: [CoreSitePluginsModuleIndexPage],
})
export class CoreSitePluginsModuleLazyModule {}
