import { Directive, Input } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSitePluginsFlag } from '../types';
import { CoreSitePluginsCallWSOnClickBaseDirective } from './call-ws-on-click-base';

/**
 * Calls a web service when the element is tapped, and goes back or shows the content anew:
 *
 * ```html
 * <ion-button core-site-plugins-call-ws name="mod_x_vote" [params]="{ id: 1 }" refreshOnSuccess="true"
 * successMessage>Vote</ion-button>
 * ```
 */
@Directive({ selector: '[core-site-plugins-call-ws]', standalone: false })
export class CoreSitePluginsCallWSDirective extends CoreSitePluginsCallWSOnClickBaseDirective {
  /** An empty text tells only that it went well. */
  @Input() successMessage?: string;
  @Input() goBackOnSuccess?: CoreSitePluginsFlag;
  @Input() refreshOnSuccess?: CoreSitePluginsFlag;

  protected override async wsCallSuccess(): Promise<void> {
    if (CoreUtils.isTrueOrOne(this.goBackOnSuccess)) await CoreNavigator.back();
    // the content shows its errors itself
    else if (CoreUtils.isTrueOrOne(this.refreshOnSuccess))
      void CoreUtils.ignoreErrors(this.parentContent?.refreshContent(true));

    if (this.successMessage !== undefined)
      void CoreDomUtils.showToast(this.successMessage || 'core.success', !this.successMessage);
  }
}
