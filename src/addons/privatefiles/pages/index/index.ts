import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { Md5 } from 'ts-md5';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { PRIVATE_FILES_COMPONENT, SITE_FILES_COMPONENT } from '../../constants';
import { AddonPrivateFiles } from '../../services/privatefiles';
import { AddonPrivateFilesHelper } from '../../services/privatefiles-helper';
import { AddonPrivateFilesSync } from '../../services/privatefiles-sync';
import type {
  AddonPrivateFilesFile,
  AddonPrivateFilesFolder,
  AddonPrivateFilesInfo,
  AddonPrivateFilesRoot,
} from '../../types';

/** The user's own files or those of the site, one folder at a time. */
@Component({
  selector: 'page-addon-privatefiles-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonPrivateFilesIndexPage implements OnInit, OnDestroy {
  /** Absent when the user may see neither. */
  root?: AddonPrivateFilesRoot;
  /** The folder to show. Absent for the root itself. */
  path?: AddonPrivateFilesFolder;
  title = '';
  /** Absent when they could not be loaded. */
  files?: AddonPrivateFilesFile[];
  filesLoaded = false;
  component = PRIVATE_FILES_COMPONENT;
  showPrivateFiles = false;
  showSiteFiles = false;
  showUpload = false;
  /** In bytes. Absent when there is no limit, or nobody asked for it. */
  userQuota?: number;
  filesInfo?: AddonPrivateFilesInfo;
  /** What is used and how much there is, readable. */
  spaceUsed = '';
  userQuotaReadable = '';

  private readonly siteObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => this.setVisibility(),
    CoreSites.getCurrentSiteId(),
  );
  private readonly logView = CoreTime.once(() =>
    CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_files_get_files',
      name: translate('addon.privatefiles.files'),
      data: { category: 'files' },
      url: '/user/files.php',
    }),
  );

  ngOnInit(): void {
    try {
      this.path = readFolder();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    this.title = this.path?.filename || translate('addon.privatefiles.files');
    this.setVisibility();
    this.userQuota = CoreSites.getCurrentSite()?.getInfo()?.userquota;

    const root = this.findRoot();
    if (root) void this.rootChanged(root);
    // the user may be able to upload files without seeing any
    else this.filesLoaded = true;
    void this.goOnWithUploads();
  }

  ngOnDestroy(): void {
    this.siteObserver.off();
  }

  async rootChanged(root: AddonPrivateFilesRoot): Promise<void> {
    this.root = root;
    this.component = root === 'my' ? PRIVATE_FILES_COMPONENT : SITE_FILES_COMPONENT;
    // the files of the root that was shown before
    this.files = undefined;
    this.filesLoaded = false;
    await this.loadFiles();
    if (this.root === root) this.filesLoaded = true;
  }

  async refreshData(refresher?: CoreRefresher): Promise<void> {
    // if one of these calls fails, the stored answer is shown again
    await CoreUtils.allPromisesIgnoringErrors([
      AddonPrivateFiles.invalidateDirectory(this.root, this.path),
      AddonPrivateFiles.invalidatePrivateFilesInfoForUser(),
    ]);
    await this.loadFiles();
    void refresher?.complete();
  }

  openFolder({ contextid, component, filearea, itemid, filepath, filename }: AddonPrivateFilesFile): void {
    const folder: AddonPrivateFilesFolder = {
      contextid,
      component: component ?? '',
      filearea: filearea ?? '',
      itemid: itemid ?? 0,
      filepath: filepath ?? '',
      // what belongs to a component is found by its path
      filename: component ? '' : (filename ?? ''),
    };
    void CoreNavigator.navigate(`../${Md5.hashStr(JSON.stringify(folder))}`, {
      params: { ...folder, root: this.root },
    });
  }

  async uploadFile(): Promise<void> {
    if (!CoreNetwork.isOnline())
      return void CoreDomUtils.showErrorModal('core.fileuploader.errormustbeonlinetoupload', true);

    try {
      await AddonPrivateFilesHelper.uploadPrivateFile(this.filesInfo);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.fileuploader.errorwhileuploading', true);
      return;
    }
    if (!this.root) return;
    this.filesLoaded = false;
    await this.refreshData();
    this.filesLoaded = true;
  }

  /** Sends what has not arrived. */
  private async goOnWithUploads(): Promise<void> {
    const siteId = CoreSites.getRequiredCurrentSite().getId();
    const hasNewFiles = await CoreUtils.ignoreErrors(AddonPrivateFilesSync.syncUploads(siteId), false);
    await AddonPrivateFilesSync.showWarnings(siteId);
    if (hasNewFiles && this.root === 'my') await this.loadFiles();
  }

  private setVisibility(): void {
    this.showPrivateFiles = AddonPrivateFiles.canViewPrivateFiles();
    this.showSiteFiles = AddonPrivateFiles.canViewSiteFiles();
    this.showUpload = AddonPrivateFiles.canUploadFiles();
  }

  /** The root that was asked for, else the first that the user may see. */
  private findRoot(): AddonPrivateFilesRoot | undefined {
    const allowed: AddonPrivateFilesRoot[] = [
      ...(this.showPrivateFiles ? ['my' as const] : []),
      ...(this.showSiteFiles ? ['site' as const] : []),
    ];
    const wanted = CoreNavigator.getRouteParam('root');
    return allowed.find((root) => root === wanted) ?? allowed[0];
  }

  /** Leaves what is shown when it fails. */
  private async loadFiles(): Promise<void> {
    const { root } = this;
    try {
      const files = await this.fetchFiles();
      // the user has gone on to the other one
      if (this.root !== root) return;
      this.files = files;
      if (root !== 'my' || this.path) return;
      await this.loadQuota();
      this.logView();
    } catch (error) {
      if (this.root === root)
        void CoreDomUtils.showErrorModalDefault(error, 'addon.privatefiles.couldnotloadfiles', true);
    }
  }

  private async fetchFiles(): Promise<AddonPrivateFilesFile[]> {
    if (this.path) return AddonPrivateFiles.getFiles(this.path);
    const isSite = this.root === 'site';
    this.title = translate(isSite ? 'addon.privatefiles.sitefiles' : 'addon.privatefiles.files');
    return isSite ? AddonPrivateFiles.getSiteFiles() : AddonPrivateFiles.getPrivateFiles();
  }

  private async loadQuota(): Promise<void> {
    if (!this.showUpload || !this.userQuota || this.userQuota < 0) {
      this.userQuota = undefined;
      return;
    }
    this.filesInfo = await AddonPrivateFiles.getPrivateFilesInfo();
    this.spaceUsed = CoreTextUtils.bytesToSize(this.filesInfo.filesizewithoutreferences, 1);
    this.userQuotaReadable = CoreTextUtils.bytesToSize(this.userQuota, 1);
  }
}

const translate = (key: string): string => Translate.instant(key);

/** The folder that the page was opened for, if it was one. */
function readFolder(): AddonPrivateFilesFolder | undefined {
  const contextid = CoreNavigator.getRouteNumberParam('contextid');
  return contextid
    ? {
        contextid,
        component: CoreNavigator.getRequiredRouteParam('component'),
        filearea: CoreNavigator.getRequiredRouteParam('filearea'),
        itemid: CoreNavigator.getRequiredRouteNumberParam('itemid'),
        filepath: CoreNavigator.getRequiredRouteParam('filepath'),
        filename: CoreNavigator.getRequiredRouteParam('filename'),
      }
    : undefined;
}
