/*
 * Shows an activity at first from the data passed in navigation, then adds offline completion,
 * handler data and the completion setting in `fetchModule`. Changes of completion, a pull to
 * refresh and the summary modal all lead to `doRefresh`, which invalidates the activity and has
 * `reloadModule` request it again. If a reload fails, the activity that was there before stays on
 * the page.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { COMPLETION_UPDATE_DELAY } from '../../constants';
import {
  CoreCourseModuleSummaryComponent,
  type CoreCourseModuleSummaryResult,
} from '../../components/module-summary/module-summary';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleData } from '../../types';

/** Shown for an activity that the app doesn't support, or that the user can't open. */
@Component({ selector: 'page-core-course-module-preview', templateUrl: './module-preview.html', standalone: false })
export class CoreCourseModulePreviewPage implements OnInit, OnDestroy {
  module?: CoreCourseModuleData;
  courseId = 0;
  title = '';
  /** Whether the app doesn't support this type. */
  unsupported = false;
  showManualCompletion = false;
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private isDestroyed = false;
  /**
   * Several completion changes in quick succession cause one refresh. The delay can end after the
   * user has left the page, hence the check.
   */
  private readonly debouncedUpdateModule = CoreUtils.debounce(() => {
    if (!this.isDestroyed) void this.doRefresh();
  }, COMPLETION_UPDATE_DELAY);

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.module = CoreNavigator.getRequiredRouteParam<CoreCourseModuleData>('module', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    // Set before the fetch, so that the page has a title even if the fetch fails.
    this.title = this.module.name;
    try {
      await this.fetchModule(this.module);
    } catch (error) {
      // the data with which the page was opened are still shown
      if (!this.isDestroyed) void CoreDomUtils.showErrorModal(error);
    }
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
  }

  async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    if (!this.module) return;
    await CoreUtils.ignoreErrors(CoreCourse.invalidateModule(this.module.id));
    // A failed reload shows no error here, unlike the first load in `ngOnInit`.
    void CoreUtils.ignoreErrors(this.reloadModule(this.module));
    await refresher?.complete();
  }

  onCompletionChange(): void {
    this.debouncedUpdateModule();
  }

  async openModuleSummary(): Promise<void> {
    const { module, courseId } = this;
    if (!module) return;
    const result = await CoreDomUtils.openSideModal<CoreCourseModuleSummaryResult>({
      component: CoreCourseModuleSummaryComponent,
      componentProps: {
        moduleId: module.id,
        module,
        description: module.description,
        component: module.modname,
        courseId,
        displayOptions: { displayDescription: false, displayBlog: false },
      },
    });
    // Closing the modal without a result changes nothing. A refresh is also skipped while the page
    // is still loading.
    if (result?.action !== 'refresh' || !this.loaded) return;

    this.loaded = false;
    await this.doRefresh();
    this.loaded = true;
  }

  private async reloadModule({ id, isStealth }: CoreCourseModuleData): Promise<void> {
    // `isStealth` comes last in the object, so the value the page already had wins over the one in
    // the fetched data.
    await this.fetchModule({ ...(await CoreCourse.getModule(id, this.courseId)), isStealth });
  }

  private async fetchModule(module: CoreCourseModuleData): Promise<void> {
    const { modname } = module;
    await CoreCourseHelper.loadModuleOfflineCompletion(this.courseId, module);
    // An empty handler name means that the type is unsupported. Handler data are then not
    // requested, but completion is still looked up.
    this.unsupported = !CoreCourseModuleDelegate.getHandlerName(modname);
    if (!this.unsupported)
      module.handlerData = await CoreCourseModuleDelegate.getModuleDataFor(modname, module, this.courseId);
    this.showManualCompletion = await CoreCourseModuleDelegate.manualCompletionAlwaysShown(module);
    this.title = module.name;
    // Title and module are replaced only after the calls above have succeeded. A reload works on a
    // new object, so until then the page keeps the old one.
    this.module = module;
  }
}
