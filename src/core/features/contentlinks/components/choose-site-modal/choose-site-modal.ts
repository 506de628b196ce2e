/*
 * Lists the accounts that a link can open with and opens it with the chosen one. At the start,
 * `findAccounts` notes either that the link is a site's root address or which action handles it,
 * and `siteClicked` later goes by that note. Failures and clicks both close through `closeModal`,
 * which waits for `ionViewDidEnter`.
 */
import { Component, Input, NgModule, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, type CoreSiteBasicInfo } from '@/core/services/sites';
import { CoreSharedModule } from '@/core/shared.module';
import { ModalController, Translate } from '@/core/singletons';
import { CoreContentLinksHelper } from '../../services/contentlinks-helper';
import type { CoreLinkHandlerAction } from '../../types';

/** Asks which account a link should open with. */
@Component({
  selector: 'core-content-links-choose-site-modal',
  templateUrl: './choose-site-modal.html',
  styleUrl: './choose-site-modal.scss',
  standalone: false,
})
export class CoreContentLinksChooseSiteModalComponent implements OnInit {
  /** The link. */
  @Input() url?: string;

  sites: CoreSiteBasicInfo[] = [];
  loaded = false;
  /** Whether the link is the address of a site, without a page. */
  isRootURL = false;
  /** What happens with any other link. */
  action?: Required<CoreLinkHandlerAction>;

  /**
   * Once resolved it stays so, and later waits for it pass at once.
   */
  private readonly shown = new CorePromisedValue<void>();

  async ngOnInit(): Promise<void> {
    if (!this.url) return void this.closeModal();
    try {
      this.sites = await CoreSites.getSites(await this.findAccounts(this.url));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.contentlinks.errornosites'));
      // Not awaited, as the modal may still be opening and this method shouldn't wait for that.
      void this.closeModal();
    }
    this.loaded = true;
  }

  ionViewDidEnter(): void {
    this.shown.resolve();
  }

  async siteClicked(siteId: string): Promise<void> {
    // Closed first, so that the modal is gone before the navigation starts.
    await this.closeModal();
    if (this.isRootURL) await CoreNavigator.navigateToSiteHome({ siteId });
    else await this.action?.action(siteId);
  }

  /** Ends when the modal is closed. */
  async closeModal(): Promise<void> {
    // a modal can't be closed while it is opening
    await this.shown;
    await ModalController.dismiss();
  }

  private async findAccounts(url: string): Promise<string[]> {
    const { siteIds, site } = await CoreSites.isStoredRootURL(url);
    // A root address needs no action, so `action` stays unset.
    if (site) {
      this.isRootURL = true;
      return siteIds;
    }
    if (!siteIds.length) throw new CoreError(Translate.instant('core.contentlinks.errornosites'));

    // The accounts offered then come from this action and not from `siteIds`, which only had to be
    // non-empty.
    this.action = await CoreContentLinksHelper.getFirstValidActionFor(url);
    if (!this.action) throw new CoreError(Translate.instant('core.contentlinks.errornoactions'));
    return this.action.sites;
  }
}

@NgModule({ imports: [CoreSharedModule], declarations: [CoreContentLinksChooseSiteModalComponent] })
export class CoreContentLinksComponentsModule {}
