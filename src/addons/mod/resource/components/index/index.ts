import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { isShown, readDisplayOptions } from '@/core/features/course/classes/display-options';
import { CoreCourseModuleMainResourceComponent } from '@/core/features/course/classes/main-resource-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils, CoreUtilsOpenFileAction } from '@/core/services/utils';
import { Translate, Zone } from '@/core/singletons';
import { ADDON_MOD_RESOURCE_COMPONENT } from '../../constants';
import { AddonModResource } from '../../services/resource';
import { AddonModResourceHelper } from '../../services/resource-helper';
import type { AddonModResourceDisplayOptions } from '../../types';

/** A file: shown here if that is possible, else with what there is to know of it and a button that opens it. */
@Component({
  selector: 'addon-mod-resource-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModResourceIndexComponent extends CoreCourseModuleMainResourceComponent implements OnInit, OnDestroy {
  override component = ADDON_MOD_RESOURCE_COMPONENT;
  protected override pluginName = 'resource';

  /** A page in a frame, something that a page can embed, or a file for a viewer. Empty until it is known. */
  mode: '' | 'iframe' | 'embedded' | 'external' = '';
  /** What the site wants to be told of the file, on one line. */
  fileDetails = '';
  /** Address of the page in the frame. */
  src = '';
  /** HTML that embeds the file. */
  contentText = '';

  readonly isIOS = CorePlatform.isIOS();
  readonly openFileAction = CoreUtilsOpenFileAction;
  readonly outdatedStatus = CoreConstants.OUTDATED;
  isOnline = CoreNetwork.isOnline();
  /** Whether only the file's own site can show it. */
  shouldOpenInBrowser = false;
  isStreamedFile = false;
  isExternalFile = false;
  type = '';
  readableSize = '';
  /** In milliseconds; -1 when unknown. */
  timecreated = -1;
  timemodified = -1;

  /** Whether the app may have the file, as soon as that is known. */
  private isDownloadable?: boolean;
  private readonly networkSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
  );

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.networkSubscription.unsubscribe();
  }

  /** Opens the file in a viewer, or its page on the site when the app can't have the file. */
  async open(iOSOpenFileAction?: CoreUtilsOpenFileAction): Promise<void> {
    try {
      await this.openFile(iOSOpenFileAction);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_resource.errorwhileloadingthecontent', true);
    }
  }

  protected override async fetchContent(refresh = false): Promise<void> {
    const { module, courseId } = this;
    // without this, a refresh would show the file that came with the course, however old
    const ignoreCache = refresh && CoreNetwork.isOnline();
    const [mainFile] = await CoreCourse.getModuleContents(module, undefined, undefined, false, ignoreCache);
    if (!mainFile) throw new CoreError(Translate.instant('core.filenotfound'));

    const [details, resource] = await Promise.all([
      AddonModResourceHelper.getAfterLinkDetails(module, courseId),
      AddonModResource.getResourceData(courseId, module.id),
    ]);
    this.fileDetails = details;
    this.description = resource.intro || '';
    this.displayDescription = isShown(
      readDisplayOptions<AddonModResourceDisplayOptions>(resource.displayoptions).printintro,
    );
    this.dataRetrieved.emit(resource);

    if (AddonModResourceHelper.isDisplayedInIframe(module)) return this.showInFrame(refresh);
    // if this fails, the user is only not warned of an old copy
    const status = CoreUtils.ignoreErrors(this.setStatusListener(refresh));
    // else the old copy would be shown once more
    if (refresh) await status;
    this.warning = '';
    if (resource.display !== undefined && AddonModResourceHelper.isDisplayedEmbedded(module, resource.display)) {
      this.contentText = await AddonModResourceHelper.getEmbeddedHtml(module);
      this.mode = this.contentText ? 'embedded' : 'external';
      return;
    }
    this.showDetails(mainFile);
    // known before the tap, as some browsers open the file's tab only within it
    void CoreUtils.ignoreErrors(this.checkDownloadable()).then(
      (isDownloadable) => (this.isDownloadable = isDownloadable),
    );
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModResource.invalidateContent(this.module.id, this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    if (this.module.instance) await CoreUtils.ignoreErrors(AddonModResource.logView(this.module.instance));
    await this.analyticsLogEvent('mod_resource_view_resource');
  }

  private async openFile(iOSOpenFileAction?: CoreUtilsOpenFileAction): Promise<void> {
    const { module, courseId } = this;
    this.isDownloadable ??= await this.checkDownloadable(true);
    if (!this.isDownloadable) return CoreSites.getRequiredCurrentSite().openInBrowserWithAutoLogin(module.url ?? '');

    if (this.currentStatus === CoreConstants.OUTDATED && !CoreNetwork.isOnline() && !this.isExternalFile) {
      const alert = await CoreDomUtils.showAlert(
        undefined,
        Translate.instant('addon.mod_resource.resourcestatusoutdatedconfirm'),
      );
      await alert.onWillDismiss();
    }
    await AddonModResourceHelper.openModuleFile(module, courseId, { iOSOpenFileAction });
  }

  /** @param isAwaited Whether the user should see that something happens: on a slow line this takes a while. */
  private async checkDownloadable(isAwaited = false): Promise<boolean> {
    const { module, courseId } = this;
    const loading = isAwaited ? await CoreDomUtils.showModalLoading() : undefined;
    try {
      return (
        (await CoreCourseModulePrefetchDelegate.isModuleDownloadable(module, courseId)) &&
        (await AddonModResourceHelper.isMainFileDownloadable(module))
      );
    } finally {
      await loading?.dismiss();
    }
  }

  private async showInFrame(refresh: boolean): Promise<void> {
    const { failed, error } = await this.downloadResourceIfNeeded(refresh, true);
    const src = await AddonModResourceHelper.getIframeSrc(this.module);
    if (src === this.src) {
      // the frame would not load the same address again
      this.src = '';
      setTimeout(() => (this.src = src));
    } else {
      this.src = src;
    }
    this.mode = 'iframe';
    this.displayDescription = false;
    this.warning = failed ? this.getErrorDownloadingSomeFilesMessage(error) : '';
  }

  private showDetails(mainFile: CoreCourseModuleContentFile): void {
    const { contentsinfo } = this.module;
    const mimetype =
      contentsinfo?.mimetypes[0] ??
      mainFile.mimetype ??
      CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(mainFile.filename)) ??
      '';
    this.mode = 'external';
    this.displayDescription = true;
    this.shouldOpenInBrowser = this.isIOS && CoreFileHelper.shouldOpenInBrowser(mainFile);
    this.readableSize = CoreTextUtils.bytesToSize(contentsinfo?.filessize ?? mainFile.filesize, 1);
    this.timemodified = (contentsinfo?.lastmodified ?? mainFile.timemodified) * 1000;
    this.timecreated = mainFile.timecreated * 1000;
    this.isExternalFile = !!mainFile.isexternalfile;
    this.type = CoreMimetypeUtils.getMimetypeDescription(mimetype);
    this.isStreamedFile = CoreMimetypeUtils.isStreamedMimetype(mimetype);
  }
}
