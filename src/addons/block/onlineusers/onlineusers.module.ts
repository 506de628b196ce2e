/*
 * Registers the handler of the online users block with the app's blocks when Angular loads this
 * module.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockOnlineUsersHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockOnlineUsersHandler)] })
export class AddonBlockOnlineUsersModule {}
