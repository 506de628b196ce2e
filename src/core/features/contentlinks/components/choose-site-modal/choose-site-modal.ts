import { Component, Input, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, type CoreSiteBasicInfo } from '@/core/services/sites';
import { ModalController, Translate } from '@/core/singletons';
import { CoreContentLinksHelper } from '../../services/contentlinks-helper';
import type { CoreLinkHandlerAction } from '../../types';

/** Asks with which of several accounts to open a link. */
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
  /** Whether the link leads to a site itself. */
  isRootURL = false;
  /** What to do with any other link. */
  action?: Required<CoreLinkHandlerAction>;

  private readonly shown = new CorePromisedValue<void>();

  async ngOnInit(): Promise<void> {
    if (!this.url) return void this.closeModal();
    try {
      this.sites = await CoreSites.getSites(await this.findAccounts(this.url));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, Translate.instant('core.contentlinks.errornosites'));
      void this.closeModal();
    }
    this.loaded = true;
  }

  ionViewDidEnter(): void {
    this.shown.resolve();
  }

  async siteClicked(siteId: string): Promise<void> {
    await this.closeModal();
    if (this.isRootURL) await CoreNavigator.navigateToSiteHome({ siteId });
    else await this.action?.action(siteId);
  }

  /** Resolves once the list has left the screen. */
  async closeModal(): Promise<void> {
    await this.shown; // a modal can't be closed while it opens
    await ModalController.dismiss();
  }

  private async findAccounts(url: string): Promise<string[]> {
    const { siteIds, site } = await CoreSites.isStoredRootURL(url);
    if (site) {
      this.isRootURL = true;
      return siteIds;
    }
    if (!siteIds.length) throw new CoreError(Translate.instant('core.contentlinks.errornosites'));

    this.action = await CoreContentLinksHelper.getFirstValidActionFor(url);
    if (!this.action) throw new CoreError(Translate.instant('core.contentlinks.errornoactions'));
    return this.action.sites;
  }
}
