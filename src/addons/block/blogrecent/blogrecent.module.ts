import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBlogRecentHandler } from './block-handler';
import { AddonBlockBlogRecentComponent } from './blogrecent';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBlogRecentComponent], exports: [AddonBlockBlogRecentComponent] })
export class AddonBlockBlogRecentComponentsModule {}

@NgModule({ imports: [AddonBlockBlogRecentComponentsModule], providers: [provideBlockHandler(AddonBlockBlogRecentHandler)] })
export class AddonBlockBlogRecentModule {}
