import { Component, type OnInit } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Http } from '@/core/singletons';

/** A package that the app uses, as the build describes it. */
interface PackageInfo {
  licenses: string | string[];
  repository?: string;
  publisher?: string;
  url?: string;
  email?: string;
  licenseText?: string;
}

interface PackageLicense extends PackageInfo {
  name: string;
  version: string;
  licenses: string;
}

/** The build writes this file with the packages that it uses. */
const LICENSES_URL = 'assets/licenses.json';

/** Lists the packages that the app uses, with their licences. */
@Component({ selector: 'page-core-app-settings-licenses', templateUrl: './licenses.html', standalone: false })
export class CoreSettingsLicensesPage implements OnInit {
  loaded = false;
  error = false;
  textFilter = '';
  allLicenses: PackageLicense[] = [];
  licenses: PackageLicense[] = [];

  async ngOnInit(): Promise<void> {
    await this.fetchLicenses();
    this.loaded = true;
  }

  async fetchLicenses(refresher?: CoreRefresher): Promise<void> {
    try {
      const packages = await firstValueFrom(Http.get<Record<string, PackageInfo>>(LICENSES_URL));
      this.allLicenses = Object.entries(packages).map(([key, info]) => {
        // the last "@" separates the version; names of packages may also begin with one
        const at = key.lastIndexOf('@');
        return {
          ...info,
          licenses: [info.licenses].flat().join(', '),
          name: key.slice(0, at),
          version: key.slice(at + 1),
        };
      });
      this.filterChanged(this.textFilter);
      this.error = false;
    } catch {
      this.error = true;
    }
    refresher?.complete();
  }

  filterChanged(text?: string | null): void {
    this.textFilter = text ?? '';
    const wanted = this.textFilter.trim().toLowerCase();
    this.licenses = this.allLicenses.filter(({ name, version, licenses, repository, publisher, url, email }) =>
      [name, version, licenses, repository, publisher, url, email].some((value) =>
        value?.toLowerCase().includes(wanted),
      ),
    );
  }

  async showText({ name, licenseText = '' }: PackageLicense): Promise<void> {
    await CoreTextUtils.viewText(name, CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(licenseText), '<br>'));
  }
}
