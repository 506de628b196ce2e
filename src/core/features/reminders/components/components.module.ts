/*
 * Declares the components that show a date with its bell and let the user choose a reminder time,
 * and exports them to modules that import this one.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreRemindersDateComponent } from './date/date';
import { CoreRemindersSetButtonComponent } from './set-button/set-button';
import { CoreRemindersSetReminderCustomComponent } from './set-reminder-custom/set-reminder-custom';
import { CoreRemindersSetReminderMenuComponent } from './set-reminder-menu/set-reminder-menu';

export { CoreRemindersDateComponent } from './date/date';
export { CoreRemindersSetButtonComponent } from './set-button/set-button';
export { CoreRemindersSetReminderMenuComponent } from './set-reminder-menu/set-reminder-menu';

/**
 * One list serves as declarations and exports. The custom form belongs in it too, because it is
 * not standalone, although only the menu opens it, by its class.
 */
const COMPONENTS = [
  CoreRemindersDateComponent,
  CoreRemindersSetButtonComponent,
  CoreRemindersSetReminderCustomComponent,
  CoreRemindersSetReminderMenuComponent,
];

@NgModule({
  imports: [CoreSharedModule],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class CoreRemindersComponentsModule {}
