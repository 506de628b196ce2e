import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSubscriptions } from '@/core/singletons/streams';
import type { FormatTextSettings } from './settings';

/** Makes an element with the attribute `data-app-url` open that page of the site, with the user logged in. */
export function treatAppUrl(element: HTMLElement, settings: FormatTextSettings): void {
  CoreDom.initializeClickableElementA11y(element, (event) => {
    event.preventDefault();
    event.stopPropagation();
    void open(element, settings);
  });
}

async function open(
  { dataset }: HTMLElement,
  { site = CoreSites.getCurrentSite(), refreshContext }: FormatTextSettings,
): Promise<void> {
  const { appUrl: url, appUrlConfirm: key, appUrlResumeAction: resumeAction, openIn } = dataset;
  if (!site || !url) return;

  const question = key && Translate.instant(key);
  // Only texts of the app are shown. Any other text could come from an author, and would look like a question of the
  // app.
  const isConfirmed = !!question && question !== key;
  if (isConfirmed) {
    try {
      const address = CoreTextUtils.escapeHTML(CoreUrlUtils.unfixPluginfileURL(url));
      await CoreDomUtils.showConfirm(`${question}<br><br>${address}`);
    } catch {
      // the user doesn't want to open the page
      return;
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
