import { CoreConstants } from '@/core/constants';
import type { AlertOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLang } from '@/core/services/lang';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** Who has chosen a language by mistake, and can't read it, has this long to go back. In milliseconds. */
const TIME_TO_CANCEL = 10000;

/** Shows the app in another language, and starts it anew unless the user goes back to the previous one. Answers whether it changed. */
export async function changeLanguage(language: string, previous: string): Promise<boolean> {
  await CoreUtils.ignoreErrors(CoreLang.changeCurrentLanguage(language)); // the question below lets the user go back

  const isConfirmed = await confirmLanguage(language);
  if (isConfirmed) await applyLanguage(language);
  else await CoreUtils.ignoreErrors(CoreLang.changeCurrentLanguage(previous)); // it was in use before
  return isConfirmed;
}

/** Agrees by itself after a while. */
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
  await CoreUtils.allPromisesIgnoringErrors(sites.map((site) => site.invalidateWsCache())); // their texts are in the old language

  CoreEvents.trigger(CoreEvents.LANGUAGE_CHANGED, language);
  await CoreNavigator.navigate('/reload', { reset: true });
}
