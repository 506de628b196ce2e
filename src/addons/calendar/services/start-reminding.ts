import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreUtils } from '@/core/services/utils';
import { ApplicationInit } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_CALENDAR_COMPONENT } from '../constants';

/** The first pages come first, in milliseconds. */
const START_DELAY = 10_000;

const loadCalendar = async () => (await import('./calendar')).AddonCalendar;

/** Has the device remind of what comes next on all sites, and opens what a reminder is about. */
export function startReminding(): void {
  CoreLocalNotifications.registerClick<{ siteId: string; instanceId: number }>(
    ADDON_CALENDAR_COMPONENT,
    async (data) => {
      await ApplicationInit.donePromise;
      await (await loadCalendar()).notificationClicked(data);
    },
  );
  CoreEvents.on(CoreEvents.SITE_ADDED, async ({ siteId }) => {
    await CoreUtils.wait(START_DELAY);
    // if this fails, the next start of the app tries again
    if (siteId) await CoreUtils.ignoreErrors((await loadCalendar()).updateSiteEventReminders(siteId));
  });
  void readAllSites();
}

async function readAllSites(): Promise<void> {
  await ApplicationInit.donePromise;
  await CoreUtils.wait(START_DELAY);
  // if there is no connection, the next start of the app tries again
  await CoreUtils.ignoreErrors((await loadCalendar()).updateAllSitesEventReminders());
}
