/*
 * Registers the handler of the private files block with the app's blocks when Angular loads this
 * module.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockPrivateFilesHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockPrivateFilesHandler)] })
export class AddonBlockPrivateFilesModule {}
