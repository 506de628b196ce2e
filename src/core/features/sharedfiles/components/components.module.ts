/*
 * Bundles the list of shared files and the modal around it for the templates of other modules.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSharedFilesListComponent } from './list/list';
import { CoreSharedFilesListModalComponent } from './list-modal/list-modal';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreSharedFilesListComponent, CoreSharedFilesListModalComponent],
  exports: [CoreSharedFilesListComponent, CoreSharedFilesListModalComponent],
})
export class CoreSharedFilesComponentsModule {}

/**
 * pickSharedFile imports the class from here, so that the module declaring it is loaded too.
 */
export { CoreSharedFilesListModalComponent };
