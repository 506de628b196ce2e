import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBlogMenuHandler } from './block-handler';
import { AddonBlockBlogMenuComponent } from './blogmenu';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBlogMenuComponent], exports: [AddonBlockBlogMenuComponent] })
export class AddonBlockBlogMenuComponentsModule {}

@NgModule({ imports: [AddonBlockBlogMenuComponentsModule], providers: [provideBlockHandler(AddonBlockBlogMenuHandler)] })
export class AddonBlockBlogMenuModule {}
