/*
 * Bundles the calendar's components, so that a module which imports this one can use them in its
 * templates.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCalendarCalendarComponent } from './calendar/calendar';
import { AddonCalendarEventCardComponent } from './event-card/event-card';
import { AddonCalendarEventIconComponent } from './event-icon/event-icon';
import { AddonCalendarFilterComponent } from './filter/filter';
import { AddonCalendarUpcomingEventsComponent } from './upcoming-events/upcoming-events';

/**
 * Serves as both declarations and exports. These components aren't standalone, so Angular wants
 * each declared in exactly one module.
 */
const COMPONENTS = [
  AddonCalendarCalendarComponent,
  AddonCalendarEventCardComponent,
  AddonCalendarEventIconComponent,
  AddonCalendarFilterComponent,
  AddonCalendarUpcomingEventsComponent,
];

@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class AddonCalendarComponentsModule {}
