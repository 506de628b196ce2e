import { CoreConstants } from '@/core/constants';
import type { AlertOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLang } from '@/core/services/lang';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/**
 * After a change of the language, people can go back for this time, as they may not be able to read the new one. In
 * milliseconds.
 */
const TIME_TO_CANCEL = 10000;

/**
 * Changes the language, and starts the app again unless the user goes back to the old one. Answers whether the language
 * has changed.
 */
export async function changeLanguage(language: string, previous: string): Promise<boolean> {
  // if this fails, the user can still go back with the question below
  await CoreUtils.ignoreErrors(CoreLang.changeCurrentLanguage(language));

  const isConfirmed = await confirmLanguage(language);
  if (isConfirmed) await applyLanguage(language);
  // this can't fail, as the language was in use before
  else await CoreUtils.ignoreErrors(CoreLang.changeCurrentLanguage(previous));
  return isConfirmed;
}

/** Asks whether to keep the language. After some time, that counts as agreed. */
async function confirmLanguage(language: string): Promise<boolean> {
  const options: AlertOptions = {
    message: Translate.instant('core.settings.changelanguagealert'),
    backdropDismiss: false,
    buttons: [
      { text: Translate.instant('core.cancel'), role: 'cancel' },
      {
        text: Translate.instant('core.settings.changelanguage', { $a: CoreConstants.CONFIG.languages[language] }),
        cssClass: 'timed-button',
      },
    ],
  };
  const alert = await CoreDomUtils.showAlertWithOptions(options);
  const timer = setTimeout(() => void alert.dismiss(), TIME_TO_CANCEL);
  const { role } = await alert.onDidDismiss();
  clearTimeout(timer);
  return role !== 'cancel';
}

async function applyLanguage(language: string): Promise<void> {
  const sites = await CoreUtils.ignoreErrors(CoreSites.getSitesInstances(), []);
  // the stored answers have texts in the old language
  await CoreUtils.allPromisesIgnoringErrors(sites.map((site) => site.invalidateWsCache()));

  CoreEvents.trigger(CoreEvents.LANGUAGE_CHANGED, language);
  await CoreNavigator.navigate('/reload', { reset: true });
}
