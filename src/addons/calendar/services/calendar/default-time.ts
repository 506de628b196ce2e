import { CoreReminders } from '@/core/features/reminders/services/reminders';
import { REMINDERS_DISABLED } from '@/core/features/reminders/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreUtils } from '@/core/services/utils';

/** Takes over the setting in which older versions of the app stored how long before an event a site reminds. */
export async function migrateDefaultTime(siteId: string, isInMinutes: boolean): Promise<void> {
  const name = `qzaCalendarDefaultNotifTime#${siteId}`;
  const time = await CoreConfig.get<number | null>(name, null);
  if (time === null) return;
  await CoreUtils.ignoreErrors(CoreConfig.delete(name));
  await CoreReminders.setDefaultNotificationTime(
    time <= 0 ? REMINDERS_DISABLED : time * (isInMinutes ? 60 : 1),
    siteId,
  );
}
