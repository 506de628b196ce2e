import {
  ChangeDetectorRef,
  Component,
  DestroyRef,
  inject,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreUnsentText } from '@/core/classes/unsent-text';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CanLeave } from '@/core/guards/can-leave';
import { IonContent } from '@/core/ionic';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type AddonModFeedbackFormItem, getItemForm } from '../../classes/item-form';
import { getPageItemsResponses, setPageItemsResponses } from '../../classes/page-answers';
import {
  ADDON_MOD_FEEDBACK_COMPONENT,
  ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
  ADDON_MOD_FEEDBACK_PAGE_NAME,
  type AddonModFeedbackTab,
} from '../../constants';
import { AddonModFeedback } from '../../services/feedback';
import { AddonModFeedbackSync } from '../../services/feedback-sync';
import type {
  AddonModFeedbackAccess,
  AddonModFeedbackFeedback,
  AddonModFeedbackPageItems,
  AddonModFeedbackProcessPageResult,
  AddonModFeedbackReadOptions,
  AddonModFeedbackResponses,
} from '../../types';

/** How long nothing has been answered when the answers are stored, in milliseconds. */
const KEEP_DELAY = 1000;

interface KeptAnswers {
  original: AddonModFeedbackResponses;
  responses: AddonModFeedbackResponses;
}

/** The form of a feedback, page by page. People who can't answer it see all questions at once. */
@Component({
  selector: 'page-addon-mod-feedback-form',
  templateUrl: './form.html',
  styleUrl: './form.scss',
  standalone: false,
})
export class AddonModFeedbackFormPage implements OnInit, OnDestroy, CanLeave {
  readonly component = ADDON_MOD_FEEDBACK_COMPONENT;
  cmId = 0;
  courseId = 0;
  currentPage?: number;
  title = '';
  preview = false;
  /** Whether the form works from the device, as the site can't be reached. */
  offline = !CoreNetwork.isOnline();
  feedbackLoaded = false;
  feedback?: AddonModFeedbackFeedback;
  access?: AddonModFeedbackAccess;
  items: AddonModFeedbackFormItem[] = [];
  hasPrevPage = false;
  hasNextPage = false;
  completed = false;
  completedOffline = false;
  /** HTML. */
  completionPageContents?: string;
  siteAfterSubmit?: string;
  readonly keepSoon = CoreUtils.debounce(() => this.keepAnswers(), KEEP_DELAY);

  @ViewChild(IonContent) private content?: IonContent;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly networkSubscription: Subscription;
  // the system may end an app that is in the background
  private readonly pauses = CorePlatform.pause.subscribe(() => this.keepAnswers());
  private module?: CoreCourseModuleData;
  private fromIndex = false;
  private forceLeave = false;
  /** The answers that the page had when it was opened. */
  private originalResponses?: AddonModFeedbackResponses;

  constructor() {
    const changeDetector = inject(ChangeDetectorRef);
    this.networkSubscription = CoreNetwork.onChange().subscribe(() => {
      this.offline = !CoreNetwork.isOnline();
      changeDetector.markForCheck();
    });
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
    } catch (error) {
      return this.giveUp(error);
    }
    this.currentPage = CoreNavigator.getRouteNumberParam('page', { route });
    this.title = CoreNavigator.getRouteParam('title', { route }) ?? '';
    this.preview = !!CoreNavigator.getRouteBooleanParam('preview', { route });
    this.fromIndex = !!CoreNavigator.getRouteBooleanParam('fromIndex', { route });

    await this.fetchData();
    const { access, feedback } = this;
    if (access?.isempty && !access.canedititems && !access.canviewreports) {
      return this.giveUp(Translate.instant('core.nopermissiontoaccesspage'));
    }
    if (feedback && !this.forceLeave) await CoreUtils.ignoreErrors(this.logView(feedback.id));
  }

  ngOnDestroy(): void {
    this.networkSubscription.unsubscribe();
    this.pauses.unsubscribe();
  }

  /** Turns HTML into plain text, for elements that can't show HTML. */
  toText(html: string): string {
    return CoreTextUtils.cleanTags(html, { singleLine: true });
  }

  ionViewDidEnter(): void {
    this.forceLeave = false;
  }

  /** To be called before the page is left. Rejects when the user wants to stay. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave || this.preview || this.completed || !this.originalResponses) return true;
    if (!CoreUtils.basicLeftCompare(getPageItemsResponses(this.items), this.originalResponses, 3)) {
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
      if (CoreNavigator.isAskingForPassword()) this.keepAnswers();
      else void this.keptAnswers.forget();
      // until the user comes back to the form, as another tab of the app only hides it
      this.forceLeave = true;
    }
    return true;
  }

  /** Sends the answers, and goes to the page before, to the next one, or to the end. */
  async gotoPage(goPrevious: boolean): Promise<void> {
    const { feedback, currentPage = 0, items, courseId, cmId } = this;
    // the buttons stay visible for a moment after a tap, and a second tap must do nothing
    if (!feedback || !this.feedbackLoaded) return;
    void this.content?.scrollToTop();
    this.feedbackLoaded = false;
    const responses = getPageItemsResponses(items);
    const formHasErrors = items.some(({ isEmpty, hasError }) => isEmpty || hasError);
    try {
      // the answers of earlier pages have to arrive first
      const synced = await CoreUtils.ignoreErrors(AddonModFeedbackSync.syncFeedback(feedback.id));
      // the site has refused earlier answers, which are now missing from the response
      void CoreRefusedWork.showWarnings(synced?.warnings ?? []);
      const result = await AddonModFeedback.processPage(feedback.id, currentPage, responses, {
        goPrevious,
        formHasErrors,
        courseId,
        cmId,
      });
      if (result.completed || result.jumpto !== currentPage) void this.keptAnswers.forget();
      await this.showResult(feedback.id, result);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    } finally {
      this.feedbackLoaded = true;
    }
  }

  showAnalysis(): void {
    if (this.fromIndex) {
      this.tellIndex('analysis');
      void CoreNavigator.back();
    } else {
      const path = `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${this.courseId}/${this.cmId}`;
      void CoreNavigator.navigateToSitePath(path, { params: { module: this.module, tab: 'analysis' } });
    }
  }

  /** Leaves the finished form: goes to the page that the site names, or back. */
  async continue(): Promise<void> {
    if (!this.siteAfterSubmit) return void CoreNavigator.back();
    const loading = await CoreDomUtils.showModalLoading();
    try {
      await CoreSites.visitLink(this.siteAfterSubmit, { siteId: this.siteId });
    } finally {
      await loading.dismiss();
    }
  }

  /** What the device keeps of the open page until the answers are sent. */
  private get keptAnswers(): CoreUnsentText {
    return new CoreUnsentText(`AddonModFeedback:unsent:${this.feedback?.id}:${this.currentPage}`, this.siteId);
  }

  private keepAnswers(): void {
    const { originalResponses: original, items, feedbackLoaded, completed, forceLeave } = this;
    if (!original || !feedbackLoaded || completed || forceLeave) return;
    // a copy, as nobody has to hear yet what is missing
    const responses = getPageItemsResponses(structuredClone(items));
    if (CoreUtils.basicLeftCompare(responses, original, 3)) void this.keptAnswers.forget();
    else void this.keptAnswers.set(JSON.stringify({ original, responses }));
  }

  /** Puts the answers into the form that were not sent when the app ended, unless the site has got others since. */
  private async restoreAnswers(items: AddonModFeedbackFormItem[]): Promise<void> {
    const original = (this.originalResponses = getPageItemsResponses(structuredClone(items)));
    const kept = CoreTextUtils.parseJSON<KeptAnswers | null>(await this.keptAnswers.get(), null);
    if (kept && CoreUtils.basicLeftCompare(original, kept.original, 3)) setPageItemsResponses(items, kept.responses);
  }

  private async fetchData(): Promise<void> {
    const { cmId, courseId, siteId } = this;
    try {
      this.module = await CoreCourse.getModule(cmId, courseId, undefined, true, false, siteId);
      this.feedback = await this.read((options) => AddonModFeedback.getFeedback(courseId, cmId, options));
      this.title = this.feedback.name || this.title;
      const { id } = this.feedback;
      this.completed = this.completedOffline = await this.isSentLater(id);
      this.access = await this.read((options) => AddonModFeedback.getFeedbackAccessInformation(id, options));
      if (this.completed) return;

      this.preview ||= !this.access.cansubmit || this.access.isempty;
      const page = this.preview
        ? 0
        : (this.currentPage ?? (await this.read((options) => AddonModFeedback.getResumePage(id, options))));
      await this.fetchPage(this.feedback, page);
      // stores the questions of all pages, in case the connection is lost
      if (!this.preview) void CoreUtils.ignoreErrors(AddonModFeedback.getItems(id, { cmId, siteId }));
    } catch (error) {
      this.giveUp(error);
    } finally {
      this.feedbackLoaded = true;
    }
  }

  /** Whether a whole response still waits on the device. The answers of another one would be mixed with it. */
  private async isSentLater(feedbackId: number): Promise<boolean> {
    const options = { cmId: this.cmId, siteId: this.siteId };
    if (!(await AddonModFeedback.isCompletedOffline(feedbackId, options))) return false;
    const synced = await CoreUtils.ignoreErrors(AddonModFeedbackSync.syncFeedback(feedbackId));
    void CoreRefusedWork.showWarnings(synced?.warnings ?? []);
    return AddonModFeedback.isCompletedOffline(feedbackId, options);
  }

  private async fetchPage(feedback: AddonModFeedbackFeedback, page: number): Promise<void> {
    // The page before stays until these are loaded, so that the user can try again from there.
    const { items, hasprevpage, hasnextpage } = this.preview
      ? await this.fetchAll(feedback.id)
      : await this.read((options) => AddonModFeedback.getPageItemsWithValues(feedback.id, page, options));
    if (!this.preview) this.currentPage = page;
    this.hasPrevPage = hasprevpage;
    this.hasNextPage = hasnextpage;
    const forms = items.map((item) => getItemForm(item, this.preview)).filter((item) => !!item);
    if (!this.preview) await this.restoreAnswers(forms);
    this.items = forms;
    void this.analyticsLogEvent(feedback);
  }

  private async fetchAll(feedbackId: number): Promise<AddonModFeedbackPageItems> {
    const { items } = await this.read((options) => AddonModFeedback.getItems(feedbackId, options));
    return { items, hasprevpage: false, hasnextpage: false };
  }

  private async showResult(feedbackId: number, result: AddonModFeedbackProcessPageResult): Promise<void> {
    if (result.completed) {
      this.items = [];
      this.completed = true;
      this.completedOffline = !!result.offline;
      this.completionPageContents = result.completionpagecontents;
      this.siteAfterSubmit = result.siteaftersubmit;
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'feedback' });
      this.tellIndex('overview');
      this.access = await this.read((options) => AddonModFeedback.getFeedbackAccessInformation(feedbackId, options));
    } else if (typeof result.jumpto === 'number' && result.jumpto !== this.currentPage) {
      this.tellIndex('overview');
      await this.fetchPage(this.feedback!, result.jumpto);
    } else {
      this.stayOnPage();
    }
  }

  /**
   * The page stays, as something is wrong with the answers. The answer to a captcha can't be used twice, so it is
   * cleared.
   */
  private stayOnPage(): void {
    const { items } = this;
    for (const item of items) if (item.typ === 'captcha') item.value = '';
    if (!items.some(({ isEmpty, hasError }) => isEmpty || hasError))
      void CoreDomUtils.showErrorModal('core.errorinvalidform', true);
  }

  /**
   * Reads from the site. Once the site can't be reached, this and all later calls read what is stored on the device.
   */
  private async read<T>(ask: (options: AddonModFeedbackReadOptions) => Promise<T>): Promise<T> {
    try {
      return await ask(this.getOptions());
    } catch (error) {
      if (this.offline || CoreUtils.isWebServiceError(error)) throw error;
      this.offline = true;
      return ask(this.getOptions());
    }
  }

  private getOptions(): AddonModFeedbackReadOptions {
    const { cmId, offline, siteId } = this;
    const { ONLY_NETWORK, PREFER_CACHE } = CoreSitesReadingStrategy;
    return { cmId, siteId, readingStrategy: offline ? PREFER_CACHE : ONLY_NETWORK };
  }

  private tellIndex(tab: AddonModFeedbackTab): void {
    CoreEvents.trigger(ADDON_MOD_FEEDBACK_FORM_SUBMITTED, {
      feedbackId: this.feedback!.id,
      tab,
      offline: this.completedOffline,
    });
  }

  private async logView(feedbackId: number): Promise<void> {
    await AddonModFeedback.logView(feedbackId, true);
    CoreCourse.checkModuleCompletion(this.courseId, this.module?.completiondata);
  }

  private async analyticsLogEvent({ id, name }: AddonModFeedbackFeedback): Promise<void> {
    const { cmId, courseId, currentPage, preview } = this;
    const path = preview
      ? `print.php?id=${cmId}`
      : `complete.php?id=${cmId}${currentPage ? `&gopage=${currentPage}` : ''}`;
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: preview ? 'mod_feedback_get_items' : 'mod_feedback_get_page_items',
      name,
      data: { id, category: 'feedback', ...(!preview && { page: currentPage }) },
      url: `/mod/feedback/${path}&courseid=${courseId}`,
    });
  }

  /** Says what is wrong and goes back, unless the user has left by now. */
  private giveUp(error: unknown): void {
    if (this.destroyRef.destroyed) return;
    this.forceLeave = true;
    void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    void CoreNavigator.backFrom(this.route, this.destroyRef);
  }
}
