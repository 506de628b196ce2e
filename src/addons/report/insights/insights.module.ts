/*
 * Registers the handler for links to actions on insights with the content links delegate when the
 * app starts.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { AddonReportInsightsActionLinkHandler } from './services/handlers/action-link';

@NgModule({
  providers: [
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(AddonReportInsightsActionLinkHandler);
    }),
  ],
})
export class AddonReportInsightsModule {}
