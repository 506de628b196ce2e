/*
 * Registers the handler of the course list block through provideBlockHandler, as part of this
 * module's providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockCourseListHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockCourseListHandler)] })
export class AddonBlockCourseListModule {}
