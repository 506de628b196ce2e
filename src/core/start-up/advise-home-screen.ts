import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CorePlatform } from '@/core/services/platform';
import { Diagnostics, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

const ADVISED = 'home_screen_advised';

/**
 * iPhones delete what a page has stored after a week without a visit, unless it is on the home screen. Says so once,
 * as soon as there is something to lose: a download, or work that waits.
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
  if (await CoreConfig.get(ADVISED, 0) || await Diagnostics.isStorageKept()) return;
  await CoreConfig.set(ADVISED, 1);
  await CoreDomUtils.showToastWithOptions({
    message: Translate.instant('core.homescreenadvice'),
    duration: ToastDuration.STICKY,
    buttons: [{ text: Translate.instant('core.ok'), role: 'cancel' }],
  });
}
