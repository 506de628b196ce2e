import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { DeviceCalendar, Translate } from '@/core/singletons';
import type { DeviceCalendarEvent } from '@/device';
import type { AddonCalendarEvent } from '../types';

/** How long an event without a duration takes there, in milliseconds. */
const DEFAULT_DURATION = 1_800_000;
/**
 * How much longer the progress is shown than needed, in milliseconds: otherwise it would be gone before the user has
 * seen it.
 */
const SHOWN_TIME = 1000;

type Copied = Pick<AddonCalendarEvent, 'name' | 'url' | 'timestart' | 'timeduration'>;

function toDeviceEvent({ name, url, timestart, timeduration }: Copied): DeviceCalendarEvent {
  const start = timestart * 1000;
  return {
    title: CoreTextUtils.cleanTags(name, { singleLine: true }),
    location: url ?? '',
    notes: '',
    start,
    end: start + (timeduration > 0 ? timeduration * 1000 : DEFAULT_DURATION),
  };
}

/** Copies events into the calendar of the device, those that it hasn't got. */
export async function copyToDeviceCalendar(events: Copied[]): Promise<void> {
  const loading = await CoreDomUtils.showModalLoading('addon.calendar.syncing', true);
  try {
    const all = events.map(toDeviceEvent);
    const known = await Promise.all(all.map((event) => DeviceCalendar.has(event)));
    await DeviceCalendar.add(all.filter((_, index) => !known[index]));
    await CoreUtils.wait(SHOWN_TIME);
  } catch (error) {
    void CoreDomUtils.showErrorModal(error);
    return;
  } finally {
    await loading.dismiss();
  }
  await CoreDomUtils.showAlert(undefined, Translate.instant('addon.calendar.synced'));
}

/** Adds one event. Answers false when the device has it already. */
export async function addToDeviceCalendar(event: Copied): Promise<boolean> {
  const deviceEvent = toDeviceEvent(event);
  if (await DeviceCalendar.has(deviceEvent)) return false;
  await DeviceCalendar.add([deviceEvent]);
  return true;
}
