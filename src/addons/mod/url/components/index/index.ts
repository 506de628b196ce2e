/*
 * Loads a URL activity and works out how its address is to be shown: embedded, in a frame, or
 * neither. `fetchContent` takes name and description from the activity's record, the address from
 * the contents, and the flags from the display type. When one of these steps fails, the data of
 * the course module take their place. Opening the address and logging the view run apart from each
 * other, so a slow log does not delay the user.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { isShown, readDisplayOptions } from '@/core/features/course/classes/display-options';
import { CoreCourseModuleMainResourceComponent } from '@/core/features/course/classes/main-resource-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_URL_COMPONENT } from '../../constants';
import { AddonModUrl } from '../../services/url';
import { AddonModUrlHelper } from '../../services/url-helper';
import type { AddonModUrlDisplayOptions, AddonModUrlUrl } from '../../types';

/** An address: shown here if the site wants it so, else with a button that opens it. */
@Component({
  selector: 'addon-mod-url-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModUrlIndexComponent extends CoreCourseModuleMainResourceComponent implements OnInit {
  override component = ADDON_MOD_URL_COMPONENT;
  protected override pluginName = 'url';
  // `logView` checks the completion itself, once the site has logged the view
  protected override checkCompletionAfterLog = false;

  name = '';
  /** The address, with what the site has added to it. */
  url?: string;
  shouldEmbed = false;
  shouldIframe = false;
  mimetype = '';
  isImage = false;
  isAudio = false;
  isVideo = false;
  /** Whether something is to be embedded that only a frame can show. */
  isOther = false;

  /** An address of another kind would run as a part of the app. */
  get isInFrame(): boolean {
    // A frame is wanted either by the display type itself or by an embed that is no image, audio
    // or video. An embedded picture has `isOther` false and gets none.
    return (this.shouldIframe || (this.shouldEmbed && this.isOther)) && !!this.url && CoreUrlUtils.isHttpURL(this.url);
  }

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent();
  }

  /** Opens the address. */
  async go(): Promise<void> {
    // The view is logged even when there turns out to be no address to open.
    void this.logView();
    if (!this.url) return;
    try {
      await AddonModUrlHelper.open(this.url);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  protected override async fetchContent(refresh = false): Promise<void> {
    const { module, courseId } = this;
    try {
      // Any failure from here on leads to `loadFromModule`, which then overwrites the name and
      // description that may already be set.
      const record = await AddonModUrl.getUrl(courseId, module.id);
      this.name = record.name;
      this.description = record.intro;
      this.dataRetrieved.emit(record);
      // Without display options, `displayDescription` keeps the value it had.
      if (record.displayoptions) {
        this.displayDescription = isShown(
          readDisplayOptions<AddonModUrlDisplayOptions>(record.displayoptions).printintro,
        );
      }
      // Only the first entry counts. An empty list and an empty address both leave `url`
      // undefined, which `go` and `isInFrame` take as having none.
      const [content] = await CoreCourse.getModuleContents(
        module,
        courseId,
        undefined,
        false,
        refresh,
        undefined,
        'url',
      );
      this.url = content?.fileurl || undefined;
      this.calculateDisplayOptions(record);
    } catch {
      // the contents of the course module have the address, too
      await this.loadFromModule();
    }
  }

  protected calculateDisplayOptions(record: AddonModUrlUrl): void {
    const display = AddonModUrl.getFinalDisplayType(record);
    this.shouldEmbed = display === CoreConstants.RESOURCELIB_DISPLAY_EMBED;
    this.shouldIframe = display === CoreConstants.RESOURCELIB_DISPLAY_FRAME;
    // The media flags are not reset here. `isInFrame` reads `isOther` only together with
    // `shouldEmbed`, so an old value has no effect there.
    if (!this.shouldEmbed) return;

    // Judged by the address in the record, not by `url`, to which the site may have added
    // something. If the extension belongs to none of the three groups, `isOther` becomes true.
    const extension = CoreMimetypeUtils.guessExtensionFromUrl(record.externalurl);
    this.mimetype = CoreMimetypeUtils.getMimeType(extension) ?? '';
    this.isImage = CoreMimetypeUtils.isExtensionInGroup(extension, ['web_image']);
    this.isAudio = CoreMimetypeUtils.isExtensionInGroup(extension, ['web_audio']);
    this.isVideo = CoreMimetypeUtils.isExtensionInGroup(extension, ['web_video']);
    this.isOther = !this.isImage && !this.isAudio && !this.isVideo;
  }

  /**
   * Log and completion check share one block, so a failed log skips the check, but the analytics
   * event is still sent. Without an instance there is nothing to log on the site, and the
   * completion is checked all the same.
   */
  protected async logView(): Promise<void> {
    const { instance } = this.module;
    await CoreUtils.ignoreErrors(
      (async () => {
        if (instance) await AddonModUrl.logView(instance);
        this.checkCompletion();
      })(),
    );
    await this.analyticsLogEvent('mod_url_view_url');
  }

  /**
   * Does not wait for the log, so whoever calls this can go on at once.
   */
  protected override async logActivity(): Promise<void> {
    void this.logView();
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModUrl.invalidateContent(this.module.id, this.courseId);
  }

  /**
   * Stands in when the record or the contents cannot be had. It runs inside the `catch` of
   * `fetchContent`, so its own error goes on to the caller. The display flags stay untouched: on a
   * first load without a record, nothing is embedded or framed.
   */
  private async loadFromModule(): Promise<void> {
    const module = await CoreCourse.getModule(
      this.module.id,
      this.courseId,
      undefined,
      false,
      false,
      undefined,
      'url',
      true,
    );
    this.name = module.name;
    this.description = module.description;
    this.dataRetrieved.emit(module);
    if (!module.contents?.length) throw new CoreError('No contents found in module.');
    this.url = module.contents[0].fileurl || undefined;
  }
}
