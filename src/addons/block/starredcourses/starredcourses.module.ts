/*
 * Adds the favourite courses block to the app by providing its handler through
 * provideBlockHandler.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockStarredCoursesHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockStarredCoursesHandler)] })
export class AddonBlockStarredCoursesModule {}
