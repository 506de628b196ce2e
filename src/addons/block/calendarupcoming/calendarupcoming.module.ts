/*
 * Registers the handler of the upcoming events block, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockCalendarUpcomingHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockCalendarUpcomingHandler)] })
export class AddonBlockCalendarUpcomingModule {}
