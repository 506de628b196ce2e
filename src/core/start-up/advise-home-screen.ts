import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CorePlatform } from '@/core/services/platform';
import { Diagnostics, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { waitForFreeMoment } from '@/core/singletons/free-moment';

const ADVISED = 'home_screen_advised';

/**
 * On iPhones, Safari deletes the data of a website that was not visited for a week, unless it is on the home screen. So
 * the app advises the user once to put it there, as soon as there are downloads or changes that could be lost.
 */
export function adviseHomeScreen(): void {
  if (!CorePlatform.isIOS()) return;
  let advice: Promise<void> | undefined;
  CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ status }) => {
    if (status === CoreConstants.DOWNLOADED) advice ??= advise();
  });
  CoreEvents.on(CoreEvents.FORM_ACTION, ({ action, online }) => {
    if (action === 'submit' && online === false) advice ??= advise();
  });
}

async function advise(): Promise<void> {
  if ((await CoreConfig.get(ADVISED, 0)) || (await Diagnostics.isStorageKept())) return;
  // it would cover the lower part of a quiz
  await waitForFreeMoment();
  await CoreConfig.set(ADVISED, 1);
  await CoreDomUtils.showToastWithOptions({
    message: Translate.instant('core.homescreenadvice'),
    duration: ToastDuration.STICKY,
    buttons: [{ text: Translate.instant('core.ok'), role: 'cancel' }],
  });
}
