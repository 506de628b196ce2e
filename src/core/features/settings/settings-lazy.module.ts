import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSettingsGeneralPage } from './pages/general/general';
import { CoreSettingsIndexPage } from './pages/index/index';

const sections: Routes = [
  { path: 'general', component: CoreSettingsGeneralPage },
];

const routes: Routes = [
  ...conditionalRoutes([{ path: '', pathMatch: 'full', component: CoreSettingsIndexPage }, ...sections], () => CoreScreen.isMobile),
  ...conditionalRoutes([{
    path: '',
    component: CoreSettingsIndexPage,
    children: [{ path: '', pathMatch: 'full', redirectTo: 'general' }, ...sections],
  }], () => CoreScreen.isTablet),
];

/** The app's settings. */
@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild(routes)],
  declarations: [CoreSettingsGeneralPage, CoreSettingsIndexPage],
})
export class CoreSettingsLazyModule {}
