import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSubscriptions } from '@/core/singletons/streams';
import type { FormatTextSettings } from './settings';

/** Lets an element with an address of its own open that page of the site, with the user logged in. */
export function treatAppUrl(element: HTMLElement, settings: FormatTextSettings): void {
  CoreDom.initializeClickableElementA11y(element, (event) => {
    event.preventDefault();
    event.stopPropagation();
    void open(element, settings);
  });
}

async function open({ dataset }: HTMLElement, { site = CoreSites.getCurrentSite(), refreshContext }: FormatTextSettings): Promise<void> {
  const { appUrl: url, appUrlConfirm: key, appUrlResumeAction: resumeAction, openIn } = dataset;
  if (!site || !url) return;

  const question = key && Translate.instant(key);
  const isConfirmed = !!question && question !== key; // anybody's own words would look like the app's
  if (isConfirmed) {
    try {
      await CoreDomUtils.showConfirm(question);
    } catch {
      return; // the user stays
    }
  }

  const refresh = (): void => void refreshContext?.refreshContext();
  if (openIn === 'app') {
    await site.openInAppWithAutoLogin(url);
    if (resumeAction === 'refresh') CoreEvents.once(CoreEvents.IAB_EXIT, refresh);
  } else {
    await site.openInBrowserWithAutoLogin(url, undefined, { showBrowserWarning: !isConfirmed });
    if (resumeAction === 'refresh') CoreSubscriptions.once(CorePlatform.resume, refresh);
  }
}
