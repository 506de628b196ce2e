import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CorePasswordModalComponent } from './password-modal';

export { CorePasswordModalComponent };

@NgModule({ imports: [CoreSharedModule], declarations: [CorePasswordModalComponent] })
export class CorePasswordModalModule {}
