import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockOnlineUsersHandler } from './block-handler';
import { AddonBlockOnlineUsersComponent } from './onlineusers';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockOnlineUsersComponent], exports: [AddonBlockOnlineUsersComponent] })
export class AddonBlockOnlineUsersComponentsModule {}

@NgModule({ imports: [AddonBlockOnlineUsersComponentsModule], providers: [provideBlockHandler(AddonBlockOnlineUsersHandler)] })
export class AddonBlockOnlineUsersModule {}
