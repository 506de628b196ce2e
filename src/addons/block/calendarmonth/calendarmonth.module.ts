/*
 * Registers the handler of the calendar month block, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockCalendarMonthHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockCalendarMonthHandler)] })
export class AddonBlockCalendarMonthModule {}
