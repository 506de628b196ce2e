import { Directive, Input } from '@angular/core';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { openNewContent } from '../classes/open-content';
import { CoreSitePlugins } from '../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsFlag, CoreSitePluginsUseOtherData } from '../types';
import { CoreSitePluginsCallWSOnClickBaseDirective } from './call-ws-on-click-base';

/**
 * Calls a web service when the element is tapped, and opens other content that is given the answer:
 *
 * ```html
 * <ion-button core-site-plugins-call-ws-new-content name="mod_x_start" [params]="{ id: 1 }" method="attempt"
 * title="Attempt">Go</ion-button>
 * ```
 */
@Directive({ selector: '[core-site-plugins-call-ws-new-content]', standalone: false })
export class CoreSitePluginsCallWSNewContentDirective extends CoreSitePluginsCallWSOnClickBaseDirective {
  @Input() component?: string;
  @Input() method?: string;
  @Input() args?: CoreSitePluginsArgs;
  @Input() title?: string;
  @Input() samePage?: CoreSitePluginsFlag;
  /** Names of other data of the content to add to the arguments; with any other value, all. */
  @Input() useOtherData?: CoreSitePluginsUseOtherData;
  /** Values for the template; true for those of the content around. */
  @Input() jsData?: Record<string, unknown> | boolean;
  @Input() newContentPreSets?: CoreSiteWSPreSets;
  @Input() ptrEnabled?: CoreSitePluginsFlag;

  protected override async wsCallSuccess(result: unknown): Promise<void> {
    const { args = {}, parentContent, useOtherData, newContentPreSets: preSets } = this;
    const own = parentContent ? CoreSitePlugins.loadOtherDataInArgs(args, parentContent.otherData, useOtherData) : args;
    await openNewContent({ ...this.getTarget(), preSets }, { ...own, ...(result as object) }, parentContent);
  }

  private getTarget() {
    const { component, method, title, samePage, jsData, ptrEnabled } = this;
    return { component, method, title, samePage, jsData, ptrEnabled };
  }
}
