/*
 * Declares the two pages and gives them their paths below the feature's own. The segment
 * choosesite must match the end of CORE_SHAREDFILES_CHOOSE_SITE_PATH, which the helper uses both
 * to open that page and to recognise it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSharedFilesComponentsModule } from './components/components.module';
import { CoreSharedFilesChooseSitePage } from './pages/choose-site/choose-site';
import { CoreSharedFilesListPage } from './pages/list/list';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreSharedFilesComponentsModule,
    RouterModule.forChild([
      { path: 'choosesite', component: CoreSharedFilesChooseSitePage },
      { path: 'list/:hash', component: CoreSharedFilesListPage },
    ]),
  ],
  declarations: [CoreSharedFilesChooseSitePage, CoreSharedFilesListPage],
})
export class CoreSharedFilesLazyModule {}
