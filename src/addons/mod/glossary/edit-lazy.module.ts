/*
 * Gives the form page for glossary entries a module that is loaded on demand: its path is empty,
 * so the routes that load it set the address, and a guard runs before the page is left.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModGlossaryEditPage } from './pages/edit/edit';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: '', component: AddonModGlossaryEditPage, canDeactivate: [CanLeaveGuard] }]),
    CoreSharedModule,
    CoreEditorComponentsModule,
  ],
  declarations: [AddonModGlossaryEditPage],
})
export class AddonModGlossaryEditLazyModule {}
