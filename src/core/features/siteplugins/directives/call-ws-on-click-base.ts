import { Directive, Input } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import type { CoreSitePluginsFlag } from '../types';
import { CoreSitePluginsCallWSBaseDirective } from './call-ws-base';

/** Base of what calls a web service when its element is tapped. */
@Directive({ host: { '(click)': 'onClick($event)' } })
export abstract class CoreSitePluginsCallWSOnClickBaseDirective extends CoreSitePluginsCallWSBaseDirective {
  /** Asked before the call. An empty text asks whether the user is sure. */
  @Input() confirmMessage?: string;
  /** Whether the user is told of a failure. He is when absent. */
  @Input() showError?: CoreSitePluginsFlag;

  private isBusy = false;

  /** Calls the function. A second tap is ignored until the first one is answered, as the call was only meant once. */
  async onClick(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    if (this.isBusy) return;

    this.isBusy = true;
    try {
      if (await this.isConfirmed()) await this.callWS();
    } finally {
      this.isBusy = false;
    }
  }

  /** Shows that something is going on, and what goes wrong. */
  protected override async callWS(): Promise<void> {
    const loading = await CoreDomUtils.showModalLoading();
    try {
      await super.callWS();
    } catch (error) {
      if (this.showError !== undefined && !CoreUtils.isTrueOrOne(this.showError)) return;
      const details = CoreTextUtils.getErrorMessageFromError(error) || 'Unknown error';
      void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.serverconnection', { details }));
    } finally {
      await loading.dismiss();
    }
  }

  private async isConfirmed(): Promise<boolean> {
    if (this.confirmMessage === undefined) return true;
    return CoreUtils.promiseWorks(
      CoreDomUtils.showConfirm(this.confirmMessage || Translate.instant('core.areyousure')),
    );
  }
}
