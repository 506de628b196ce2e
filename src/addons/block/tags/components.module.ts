/*
 * Declares and exports the tags component, so that a module importing this one can use it in its
 * templates.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockTagsComponent } from './tags';

export { AddonBlockTagsComponent } from './tags';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockTagsComponent], exports: [AddonBlockTagsComponent] })
export class AddonBlockTagsComponentsModule {}
