/*
 * Passes a user's verdict on predictions to a site through a web service function, once a caller
 * has checked that the site offers it. The check takes a site id or a site object; sending looks
 * the site up by its id and turns a warning into an error.
 */
import { Injectable } from '@angular/core';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Tells a site what people think of its predictions. */
@Injectable({ providedIn: 'root' })
export class AddonReportInsightsService {
  async canSendActionInSite(siteId?: string): Promise<boolean> {
    return this.canSendAction(await CoreSites.getSite(siteId));
  }

  /**
   * Without an argument the current site counts; if there is none, the answer is false.
   */
  canSendAction(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('report_insights_action_executed');
  }

  /** Fails when the site didn't take it. */
  async sendActionExecuted(actionname: string, predictionids: number[], siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { warnings } = await site.write<{ warnings?: CoreWSExternalWarning[] }>('report_insights_action_executed', {
      actionname,
      predictionids,
    });
    // A request can succeed and still carry warnings. Only the first is thrown.
    if (warnings?.length) throw new CoreWSError(warnings[0]);
  }
}

export const AddonReportInsights = makeSingletonProxy(AddonReportInsightsService);
