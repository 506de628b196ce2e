import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonNotesAddComponent } from './add/add';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonNotesAddComponent], exports: [AddonNotesAddComponent] })
export class AddonNotesComponentsModule {}
