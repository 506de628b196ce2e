import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSitePluginsComponentsModule } from './components/components.module';
import { CoreSitePluginsPluginPage } from './pages/plugin/plugin';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreSitePluginsComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreSitePluginsPluginPage, canDeactivate: [CanLeaveGuard] }]),
  ],
  declarations: [CoreSitePluginsPluginPage],
})
export class CoreSitePluginsPluginLazyModule {}
