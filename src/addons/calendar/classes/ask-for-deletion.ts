import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';
import type { AddonCalendarEvent } from '../types';

/**
 * Asks whether an event should really go, and whether its whole series. Answers nothing when it should stay. A series that
 * was made on the device is still one event, and goes as a whole.
 */
export async function askForDeletion({
  id,
  name,
  eventcount,
}: AddonCalendarEvent): Promise<{ deleteAll: boolean } | undefined> {
  const title = Translate.instant('addon.calendar.deleteevent');
  try {
    if (id < 0 || !eventcount || eventcount < 2) {
      await CoreDomUtils.showConfirm(Translate.instant('addon.calendar.confirmeventdelete', { $a: name }), title);
      return { deleteAll: false };
    }
    const message = Translate.instant('addon.calendar.confirmeventseriesdelete', { $a: { name, count: eventcount } });
    const deleteAll = await CoreDomUtils.showConfirm<boolean>(message, title, undefined, undefined, {
      inputs: [
        {
          type: 'radio',
          name: 'deleteall',
          checked: true,
          value: false,
          label: Translate.instant('addon.calendar.deleteoneevent'),
        },
        {
          type: 'radio',
          name: 'deleteall',
          checked: false,
          value: true,
          label: Translate.instant('addon.calendar.deleteallevents'),
        },
      ],
    });
    return { deleteAll };
  } catch {
    // the user has changed their mind
    return undefined;
  }
}
