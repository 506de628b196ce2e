import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';

/** Keys of the names of the actions that end with the site having been told. */
const ACTIONS: Record<string, string | undefined> = {
  fixed: 'addon.report_insights.fixedack',
  incorrectlyflagged: 'addon.report_insights.incorrectlyflagged',
  notapplicable: 'addon.report_insights.notapplicable',
  notuseful: 'addon.report_insights.notuseful',
  useful: 'addon.report_insights.useful',
};

/**
 * Carries out the links that stand below a prediction, and opens what they lead to. Asks the user before he judges a
 * prediction, as anybody can write such a link, and pages of others can open it in the app.
 */
@Injectable({ providedIn: 'root' })
export class AddonReportInsightsActionLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonReportInsightsActionLinkHandler';
  override pattern = /\/report\/insights\/action\.php/;

  override async isEnabled(
    siteId: string,
    url: string,
    { action, predictionid }: CoreContentLinksParams,
  ): Promise<boolean> {
    return !!action && !!predictionid && (await import('../insights')).AddonReportInsights.canSendActionInSite(siteId);
  }

  override getActions(siteIds: string[], url: string, params: CoreContentLinksParams): CoreLinkHandlerAction[] {
    void [siteIds, url];
    return [{ action: (siteId) => this.sendAction(params, siteId) }];
  }

  private async sendAction(
    { action, predictionid, forwardurl }: CoreContentLinksParams,
    siteId: string,
  ): Promise<void> {
    const nameKey = ACTIONS[action];
    const name = nameKey && Translate.instant(nameKey);
    const question = Translate.instant('addon.report_insights.confirm', { $a: name });
    if (name && (await CoreUtils.promiseFails(CoreDomUtils.showConfirm(question, undefined, name)))) return;
    const isSent = await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      const { AddonReportInsights } = await import('../insights');
      await AddonReportInsights.sendActionExecuted(action, [Number(predictionid)], siteId);
      return true;
    });
    if (!isSent) return;

    if (name) {
      await CoreDomUtils.showToast(Translate.instant('addon.report_insights.actionsaved', { $a: name }));
    } else if (forwardurl) {
      await CoreSites.visitLink(forwardurl, { siteId });
    } else {
      await CoreDomUtils.showToast('core.success', true);
    }
  }
}

export const AddonReportInsightsActionLinkHandler = makeSingletonProxy(AddonReportInsightsActionLinkHandlerService);
