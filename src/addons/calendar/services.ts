import type { Type } from '@angular/core';
import { AddonCalendarProvider } from './services/calendar';
import { AddonCalendarHelperProvider } from './services/calendar-helper';
import { AddonCalendarOfflineProvider } from './services/calendar-offline';
import { AddonCalendarSyncProvider } from './services/calendar-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_CALENDAR_SERVICES: Type<unknown>[] = [
  AddonCalendarProvider,
  AddonCalendarOfflineProvider,
  AddonCalendarHelperProvider,
  AddonCalendarSyncProvider,
];
