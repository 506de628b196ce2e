import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBlogTagsHandler } from './block-handler';
import { AddonBlockBlogTagsComponent } from './blogtags';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBlogTagsComponent], exports: [AddonBlockBlogTagsComponent] })
export class AddonBlockBlogTagsComponentsModule {}

@NgModule({ imports: [AddonBlockBlogTagsComponentsModule], providers: [provideBlockHandler(AddonBlockBlogTagsHandler)] })
export class AddonBlockBlogTagsModule {}
