/*
 * Holds the list page and its empty child path, so the URL is set by whichever route loads this
 * module; the modal comes with the components module.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonNotesComponentsModule } from './components/components.module';
import { AddonNotesListPage } from './pages/list/list';

const routes: Routes = [{ path: '', component: AddonNotesListPage }];

@NgModule({
  imports: [CoreSharedModule, AddonNotesComponentsModule, RouterModule.forChild(routes)],
  declarations: [AddonNotesListPage],
})
export class AddonNotesLazyModule {}
