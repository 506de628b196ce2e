/*
 * Reads the accounts once at the start, gives each a label made of the person's and the site's
 * name, and reports a choice through `siteSelected`. If neither the input nor the current site
 * provides an id, the first account is selected and emitted before the labels are built.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { type CoreSiteBasicInfo, CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/** Lets the user choose one of the accounts on this device. */
@Component({ selector: 'core-site-picker', templateUrl: './site-picker.html', standalone: false })
export class CoreSitePickerComponent implements OnInit {
  /** Id of the account that is selected at the start; the current one by default. */
  @Input() initialSite?: string;

  /**
   * An account that comes from `initialSite` or the current site is not emitted at the start; only
   * `selectSite` emits.
   */
  @Output() readonly siteSelected = new EventEmitter<string>();

  selectedSite?: string;
  sites: (CoreSiteBasicInfo & { fullNameAndSiteName: string })[] = [];

  async ngOnInit(): Promise<void> {
    // With `||`, an empty id counts as missing, too.
    this.selectedSite = this.initialSite || CoreSites.getCurrentSiteId();
    // If the accounts can't be read, the list stays empty and nothing is emitted.
    const sites = await CoreSites.getSites().catch((): CoreSiteBasicInfo[] => []);
    if (!this.selectedSite && sites.length) this.selectSite(sites[0].id);

    this.sites = sites.map((site) => {
      const sitename = CoreTextUtils.cleanTags(site.siteName ?? '', { singleLine: true });
      return {
        ...site,
        fullNameAndSiteName: Translate.instant('core.fullnameandsitename', { fullname: site.fullname, sitename }),
      };
    });
  }

  selectSite(siteId: string): void {
    this.selectedSite = siteId;
    this.siteSelected.emit(siteId);
  }
}
