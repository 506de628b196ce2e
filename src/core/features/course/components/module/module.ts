import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  type DoCheck,
  EventEmitter,
  HostBinding,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CORE_COURSE_CONTENTS_HOST } from '../../classes/contents-host';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate, type CoreCourseModuleHandlerButton } from '../../services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '../../services/course-module-prefetch-delegate';
import type { CoreCourseModuleCompletionData, CoreCourseModuleData, CoreCourseSection } from '../../types';

/** Icons and texts for those statuses of a download that are shown. */
const STATUSES: Partial<Record<string, { icon: string; text: string }>> = {
  [CoreConstants.OUTDATED]: { icon: CoreConstants.ICON_OUTDATED, text: 'core.outdated' },
  [CoreConstants.DOWNLOADED]: { icon: CoreConstants.ICON_DOWNLOADED, text: 'core.downloaded' },
};

/** An activity in a list. It is shown with the `handlerData` of its record. */
@Component({
  selector: 'core-course-module',
  templateUrl: './module.html',
  styleUrl: './module.scss',
  changeDetection: ChangeDetectionStrategy.OnPush, // a course can have hundreds of activities
  standalone: false,
})
export class CoreCourseModuleComponent implements OnChanges, DoCheck, OnDestroy {
  @Input({ required: true }) module!: CoreCourseModuleData;
  /** The section that contains the activity. */
  @Input() section?: CoreCourseSection;
  @Input({ transform: isOn }) showActivityDates = false;
  /** Whether the conditions for completing the activity are shown. */
  @Input({ transform: isOn }) showCompletionConditions = false;
  /** Whether the completion is shown as an icon, as on older sites. By default, the version of the site decides. */
  @Input() showLegacyCompletion?: boolean;
  @Input({ transform: isNotOff }) showCompletion = true;
  /** Whether the conditions that keep users out are shown. */
  @Input({ transform: isNotOff }) showAvailability = true;
  @Input({ transform: isNotOff }) showExtra = true;
  @Input({ transform: isNotOff }) showDownloadStatus = true;
  @Input({ transform: isNotOff }) showIndentation = true;
  /** Whether this is the activity that the user has opened last in the course. */
  @Input({ transform: isOn }) isLastViewed = false;
  @Output() readonly completionChanged = new EventEmitter<CoreCourseModuleCompletionData>();

  @HostBinding('class.indented') indented = false;
  modNameTranslated = '';
  showManualCompletion = false;
  hasCompletion = false;
  moduleHasView = true;
  /** Whether the content of the activity is shown in the list, and not a card that opens it. */
  activityInline = false;
  downloadStatus?: { icon: string; text: string };

  private readonly changeDetector = inject(ChangeDetectorRef);
  /**
   * The page that shows the whole course, if there is one. It releases the data of the handlers, as they are needed
   * again when a row is removed and added.
   */
  private readonly contentsPage = inject(CORE_COURSE_CONTENTS_HOST, { optional: true });
  /** The values with which the row was drawn last. Others may change them inside the same objects. */
  private shownData: unknown[] = [];
  private statusObserver?: CoreEventObserver;
  /** Whether everything has loaded that is shown besides the handler's data. */
  private isPrepared = false;
  private isDestroyed = false;

  get isClosed(): boolean {
    return this.module.visible === 0 || this.module.uservisible === false;
  }

  get isPressable(): boolean {
    return !!this.module.handlerData?.action && !!this.module.uservisible;
  }

  get button(): CoreCourseModuleHandlerButton | undefined {
    const { button, buttons } = this.module.handlerData ?? {};
    return button ?? buttons?.[0];
  }

  ngOnChanges({ module }: SimpleChanges): void {
    if (!module) return;
    // the site may have sent a newer record of the activity than the stored one
    if (!module.firstChange) this.release(module.previousValue as CoreCourseModuleData);
    void this.prepare(this.module);
  }

  /** Draws the row again when the handler or another component has changed the data. */
  ngDoCheck(): void {
    const {
      button,
      module: { handlerData, completiondata, visible, uservisible },
    } = this;
    const { icon, title, class: cssClass, loading, spinner, extraBadge } = handlerData ?? {};
    const data = [
      handlerData,
      completiondata,
      visible,
      uservisible,
      icon,
      title,
      cssClass,
      loading,
      spinner,
      extraBadge,
      button,
      button?.hidden,
    ];
    if (data.every((value, index) => value === this.shownData[index])) return;
    const isOther = handlerData !== this.shownData[0];
    this.shownData = data;
    this.changeDetector.markForCheck();
    if (handlerData) handlerData.a11yTitle ??= title;
    if (isOther && this.isPrepared) void this.useHandlerData();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.release(this.module);
    this.statusObserver?.off();
  }

  async moduleClicked(event: Event): Promise<void> {
    const { module, section } = this;
    // the tap was on a link in the description
    if (event.defaultPrevented) return;
    if (CoreCourseHelper.canUserViewModule(module, section))
      await module.handlerData?.action?.(event, module, module.course);
  }

  async buttonClicked(event: Event): Promise<void> {
    const { button, module } = this;
    if (!button?.action) return;
    event.preventDefault();
    event.stopPropagation();
    await button.action(event, module, module.course);
  }

  /** Ends what the handler does for the row. The page with the contents does this itself. */
  private release({ handlerData }: CoreCourseModuleData): void {
    if (!this.contentsPage) handlerData?.onDestroy?.();
  }

  private async prepare(module: CoreCourseModuleData): Promise<void> {
    this.isPrepared = false;
    this.modNameTranslated = CoreCourse.translateModuleName(module.modname, module.modplural);
    this.moduleHasView = CoreCourse.moduleHasView(module);
    await Promise.all([this.loadIndentation(), this.loadCompletion()]);
    this.isPrepared = true;
    this.changeDetector.markForCheck();
    await this.useHandlerData();
  }

  /** Also called when a handler that takes long has replaced its first data. */
  private async useHandlerData(): Promise<void> {
    const { handlerData } = this.module;
    if (!handlerData || this.isDestroyed) return;
    this.activityInline = !!handlerData.hasCustomCmListItem && !this.needsCard();
    if (this.showDownloadStatus && handlerData.showDownloadButton) await this.followDownload();
  }

  private async loadIndentation(): Promise<void> {
    this.indented = false;
    if (!this.showIndentation || this.module.indent <= 0) return;
    const isEnabled = CoreCourse.isCourseIndentationEnabled(CoreSites.getRequiredCurrentSite(), this.module.course);
    this.indented = await CoreUtils.ignoreErrors(isEnabled, false);
  }

  private async loadCompletion(): Promise<void> {
    if (!this.showCompletion) {
      this.showLegacyCompletion = this.showCompletionConditions = false;
      return;
    }
    this.showLegacyCompletion ??=
      CoreConstants.CONFIG.uselegacycompletion ?? !CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('3.11');
    this.showManualCompletion =
      this.showCompletionConditions || (await CoreCourseModuleDelegate.manualCompletionAlwaysShown(this.module));

    const { completiondata, uservisible } = this.module;
    this.hasCompletion =
      !!completiondata &&
      !!uservisible &&
      (!completiondata.isautomatic || !!completiondata.details?.length) &&
      this.showManualCompletion;
  }

  private needsCard(): boolean {
    const { availabilityinfo, dates, groupmode, visible, isStealth } = this.module;
    return (
      (this.showAvailability && !!availabilityinfo) ||
      (this.showCompletion && this.hasCompletion) ||
      (this.showActivityDates && !!dates?.length) ||
      !!groupmode ||
      visible === 0 ||
      !!isStealth
    );
  }

  private async followDownload(): Promise<void> {
    const { module } = this;
    this.updateModuleStatus(await CoreCourseModulePrefetchDelegate.getStatusOnDevice(module, module.course));

    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    if (!handler || this.isDestroyed) return;
    this.statusObserver?.off();
    this.statusObserver = CoreEvents.on(
      CoreEvents.PACKAGE_STATUS_CHANGED,
      ({ component, componentId, status }) => {
        if (componentId !== module.id || component !== handler.component) return;
        this.updateModuleStatus(handler.determineStatus?.(module, status, true) ?? status);
      },
      CoreSites.getCurrentSiteId(),
    );
  }

  private updateModuleStatus(status: string): void {
    if (!status) return;
    this.downloadStatus = STATUSES[status];
    this.module.handlerData?.updateStatus?.(status);
    this.changeDetector.markForCheck();
  }
}
