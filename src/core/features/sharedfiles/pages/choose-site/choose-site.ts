/*
 * Reads the address of a received file from the route, loads the file and the accounts, and hands
 * the file to the helper once an account is chosen. Leaving the page without a choice declines the
 * file, so the fields set while loading and storing decide what happens on destruction.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreNavigator } from '@/core/services/navigator';
import { type CoreSiteBasicInfo, CoreSites } from '@/core/services/sites';
import { CoreSharedFilesHelper } from '../../services/sharedfiles-helper';

/** Asks to which account a file from another app should belong. */
@Component({ selector: 'page-core-shared-files-choose-site', templateUrl: './choose-site.html', standalone: false })
export class CoreSharedFilesChooseSitePage implements OnInit, OnDestroy {
  fileName = '';
  sites: CoreSiteBasicInfo[] = [];
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private file?: FileEntry;
  private isInbox = false;
  /** Whether the user has chosen an account. */
  private isChosen = false;

  async ngOnInit(): Promise<void> {
    let path = '';
    try {
      path = CoreNavigator.getRequiredRouteParam('filePath');
      this.isInbox = CoreNavigator.getRouteBooleanParam('isInbox') ?? false;
      // Gives a name to show until the file is read. The address is URL-encoded, so my%20plan.txt
      // becomes my plan.txt.
      this.fileName = decodeURIComponent(CoreFile.getFileAndDirectoryFromPath(path).name);

      // Both calls must succeed before either field is set. After a failure, file stays undefined
      // and ngOnDestroy declines nothing.
      [this.file, this.sites] = await Promise.all([CoreFile.getExternalFile(path), CoreSites.getSites()]);
      this.fileName = this.file.name;
    } catch (error) {
      // this page may come while the user answers on the one that was open before
      if (!CoreSharedFilesHelper.isAnswered(path))
        void CoreDomUtils.showErrorModalDefault(error, 'Error reading file.');
      void CoreNavigator.backFrom(this.route, this.destroyRef);
    }
    this.loaded = true;
  }

  ngOnDestroy(): void {
    if (this.file && !this.isChosen) void CoreSharedFilesHelper.declineSharedFile(this.file, this.isInbox);
  }

  async storeInSite(siteId: string): Promise<void> {
    if (!this.file) return;
    this.loaded = false;
    try {
      await CoreSharedFilesHelper.storeSharedFileInSite(this.file, siteId, this.isInbox);
      // Set before going back, because ngOnDestroy reads it. A failed move gets here too: the
      // helper reports it without rejecting, and the file must stay unmarked to be offered again.
      this.isChosen = true;
      void CoreNavigator.backFrom(this.route, this.destroyRef);
    } catch {
      // the user has cancelled, and can choose another account
    }
    this.loaded = true;
  }
}
