/*
 * Registers the handler of the block of recently opened courses with the app's blocks when Angular
 * loads this module.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockRecentlyAccessedCoursesHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockRecentlyAccessedCoursesHandler)] })
export class AddonBlockRecentlyAccessedCoursesModule {}
