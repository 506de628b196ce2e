import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { leaveContent } from '@/core/singletons/dom/focus';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModLessonPlayerSession, AddonModLessonRetakeGoneError } from '../../classes/player-session';
import { AddonModLessonMenuModalPage } from '../../components/menu-modal/menu-modal';
import { ADDON_MOD_LESSON_COMPONENT, AddonModLessonJumps } from '../../constants';
import { AddonModLesson } from '../../services/lesson';
import {
  AddonModLessonHelper,
  type AddonModLessonBranchButton,
  type AddonModLessonNextActivityLink,
  type AddonModLessonPageQuestion,
} from '../../services/lesson-helper';
import { AddonModLessonSync } from '../../services/lesson-sync';
import type {
  AddonModLessonEOLData,
  AddonModLessonFormData,
  AddonModLessonGetPageDataWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonMessage,
  AddonModLessonPageWSData,
  AddonModLessonProcessPageResponse,
} from '../../types';
import { logView } from './log-view';
import { type AddonModLessonFeedbackButton, getFeedbackButtons, getWaysOn } from './ways-on';

const ERROR_LOADING = 'Error loading page';

/**
 * A lesson that somebody takes, or reviews: page by page, with what there is to say to each answer, and to all of them
 * at the end.
 */
@Component({
  selector: 'page-addon-mod-lesson-player',
  templateUrl: './player.html',
  styleUrl: './player.scss',
  standalone: false,
})
export class AddonModLessonPlayerPage implements OnInit, OnDestroy {
  readonly component = ADDON_MOD_LESSON_COMPONENT;
  readonly LESSON_EOL = AddonModLessonJumps.END_OF_LESSON;

  courseId = 0;
  cmId = 0;
  session?: AddonModLessonPlayerSession;
  title = '';
  loaded = false;
  /** Only the first one is shown. */
  messages: AddonModLessonMessage[] = [];
  /** When the time is over, in seconds. */
  endTime?: number;
  /** Whether to tell how often the user has taken the lesson. */
  showRetake = false;

  // The page.
  currentPage?: number;
  pageData?: AddonModLessonGetPageDataWSResponse;
  pageContent = '';
  pageButtons: AddonModLessonBranchButton[] = [];
  question?: AddonModLessonPageQuestion;
  questionForm?: FormGroup;

  // What comes of an answer.
  processData?: AddonModLessonProcessPageResponse;
  processDataButtons: AddonModLessonFeedbackButton[] = [];

  // The end.
  eolData?: AddonModLessonEOLData;
  outOfTime = false;
  activityLink?: AddonModLessonNextActivityLink;
  reviewPageId?: number;

  // The menu.
  displayMenu = false;
  lessonPages: AddonModLessonPageWSData[] = [];
  loadingMenu = false;

  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild('questionFormElement') private formElement?: ElementRef<HTMLFormElement>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  /** The form as it was before the user has changed something, or as it was sent. */
  private originalData?: AddonModLessonFormData;
  /** The page to go on with if it could not be read after an answer: the user must not have to answer again. */
  private pending?: { pageId: number; answer: string };
  private firstPageLoaded = false;
  private forceLeave = false;
  private hasLeft = false;
  /** The last change of the page that was begun. The next one waits for it. */
  private ongoing = Promise.resolve();

  get lesson(): AddonModLessonLessonWSData | undefined {
    return this.session?.lesson;
  }

  get review(): boolean {
    return !!this.session?.review;
  }

  get canManage(): boolean {
    return !!this.session?.canManage;
  }

  get mediaFile() {
    return this.lesson?.mediafiles?.at(0);
  }

  /** Sizes of the slides; empty when the lesson is no slide show. */
  get slideSize(): { width: string; height: string } | undefined {
    const { slideshow, mediawidth = '', mediaheight = '' } = this.lesson ?? {};
    return slideshow
      ? { width: CoreDomUtils.formatPixelsSize(mediawidth), height: CoreDomUtils.formatPixelsSize(mediaheight) }
      : undefined;
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      this.leave();
      return;
    }
    this.session = new AddonModLessonPlayerSession({
      courseId: this.courseId,
      cmId: this.cmId,
      siteId: this.siteId,
      password: CoreNavigator.getRouteParam<{ text: string }>('password', { route })?.text,
      review: CoreNavigator.getRouteBooleanParam('review', { route }),
      retakeToReview: CoreNavigator.getRouteNumberParam('retake', { route }),
    });
    const opening = this.fetchLessonData(this.session);
    // what follows has to wait for the first page, even if the time is over before it is there
    this.ongoing = opening.then(() => undefined);
    if (await opening) void AddonModLessonSync.deleteRetakeFinishedInSync(this.session.lesson.id, this.siteId);
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.hasLeft = true;
    this.session?.leave();
  }

  /** Asked before the page is left. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave || !this.questionForm) return true;
    await this.confirmLoss();
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    return true;
  }

  /** The user answers the question. */
  async submitQuestion(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { question, questionForm, loaded } = this;
    // a key that is held down submits the form again and again
    if (!question || !questionForm || !loaded) return;
    await this.processPage(
      AddonModLessonHelper.prepareQuestionData(question, questionForm.getRawValue() as AddonModLessonFormData),
      true,
    );
  }

  /** The user presses a button of a content page. */
  async buttonClicked(data: Record<string, string>): Promise<void> {
    if (this.loaded) await this.processPage(data);
  }

  /** @param evenIfCurrent Whether to load the page again when it is the one that is shown. */
  async changePage(pageId: number, evenIfCurrent = false): Promise<void> {
    if (evenIfCurrent ? !this.loaded : !this.eolData && pageId === this.currentPage) return;
    const end = this.eolData;
    // the time may have ended the retake while the user was being asked
    if ((await CoreUtils.promiseFails(this.confirmLoss())) || end !== this.eolData) return;
    await this.perform(ERROR_LOADING, async () => {
      const { session, eolData } = this;
      this.messages = [];
      if (session && eolData && !session.review) await this.begin(session, await session.launchAgain(pageId));
      else await this.loadPage(pageId);
    });
  }

  /** Lets the user go through the retake that is over. */
  async reviewLesson(pageId: number): Promise<void> {
    await this.perform(ERROR_LOADING, async () => {
      this.session?.startReview();
      this.messages = [];
      await this.loadPage(pageId);
    });
  }

  /** Ends the retake when the time is over. An answer that was not sent by then doesn't count. */
  async timeUp(): Promise<void> {
    await this.perform('Error finishing attempt', async () => {
      // the user has ended the retake just before
      if (!this.endTime) return;
      this.endTime = undefined;
      await this.finishRetake(true);
    });
  }

  async showMenu(): Promise<void> {
    await CoreDomUtils.openSideModal({
      component: AddonModLessonMenuModalPage,
      componentProps: { pageInstance: this },
    });
  }

  private get hasChanges(): boolean {
    return !!this.originalData && !CoreUtils.basicLeftCompare(this.questionForm?.getRawValue(), this.originalData, 3);
  }

  /** Rejects when the user stays with an answer that was not sent. */
  private async confirmLoss(): Promise<void> {
    if (!this.question || this.processData || this.eolData || !this.hasChanges) return;
    await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
  }

  private async fetchLessonData(session: AddonModLessonPlayerSession): Promise<boolean> {
    const pageId = CoreNavigator.getRouteNumberParam('pageId', { route: this.route });
    try {
      await session.open();
      this.title = session.lesson.name;
      this.showRetake = pageId === undefined && session.accessInfo.attemptscount > 0;
      await this.begin(session, await session.launch(pageId));
      return true;
    } catch (error) {
      if (this.hasLeft) return false;
      const isReviewGone =
        session.review && CoreNavigator.getRouteNumberParam('retake', { route: this.route }) !== undefined;
      if (isReviewGone && this.lesson && CoreUtils.isWebServiceError(error)) {
        // otherwise the same error would come at each visit
        await AddonModLessonSync.deleteRetakeFinishedInSync(this.lesson.id, this.siteId);
      }
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
      this.leave();
      return false;
    }
  }

  private async begin(
    session: AddonModLessonPlayerSession,
    { pageId, messages }: { pageId: number; messages: AddonModLessonMessage[] },
  ): Promise<void> {
    this.messages = messages;
    if (pageId !== this.LESSON_EOL) this.endTime = await session.getEndTime();
    await this.loadPage(pageId);
  }

  private async loadPage(pageId: number): Promise<void> {
    const { session } = this;
    if (!session) return;
    if (pageId === this.LESSON_EOL) return this.finishRetake();
    const data = await session.readPage(pageId);
    if (data.newpageid === this.LESSON_EOL) return this.finishRetake();

    const { page, pagecontent = '', displaymenu } = data;
    this.pending = this.eolData = this.processData = undefined;
    this.pageData = data;
    this.title = page?.title ?? '';
    this.pageContent = AddonModLessonHelper.getPageContentsFromPageData(data);
    // the site leads on from some pages by itself
    this.currentPage = page?.id ?? pageId;
    this.messages = [...this.messages, ...data.messages];
    if (AddonModLesson.isQuestionPage(page?.type)) {
      const form = new FormGroup({});
      this.pageButtons = [];
      this.question = AddonModLessonHelper.getQuestionFromPageData(form, data);
      this.questionForm = form;
      this.originalData = form.getRawValue();
    } else {
      this.pageButtons = AddonModLessonHelper.getPageButtonsFromHtml(pagecontent);
      this.question = this.originalData = undefined;
    }

    if (displaymenu && !this.displayMenu && !session.review) void this.loadMenu(session);
    this.displayMenu = !session.review && displaymenu;
    if (this.firstPageLoaded) this.showRetake = false;
    this.firstPageLoaded = true;
    void this.content?.scrollToTop();
    this.logPageLoaded(this.currentPage, this.title);
  }

  /** @param isForm Whether the data are those of the question's form. */
  private async processPage(data: AddonModLessonFormData, isForm = false): Promise<void> {
    await this.perform('Error processing page', async () => {
      const { session, pageData, pending } = this;
      const answer = JSON.stringify(data);
      if (pending?.answer === answer) return this.jumpToPage(pending.pageId, answer);
      if (!session || !pageData) return;

      const result = await session.processPage(pageData, data);
      if (isForm) {
        this.originalData = this.questionForm?.getRawValue();
        CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, result.sent, this.siteId);
      }
      if (result.nodefaultresponse || result.inmediatejump) return this.jumpToPage(result.newpageid, answer);

      this.messages = result.messages ?? [];
      this.pageButtons = [];
      this.processDataButtons = getFeedbackButtons(session.lesson, result, pageData.page?.id ?? 0);
      this.processData = {
        ...result,
        feedback: AddonModLessonHelper.removeQuestionFromFeedback(result.feedback ?? ''),
      };
      void this.content?.scrollToTop();
      logView(
        session.lesson,
        'mod_lesson_process_page',
        Translate.instant('addon.mod_lesson.continue'),
        '/mod/lesson/continue.php',
      );
    });
  }

  private async jumpToPage(pageId: number, answer: string): Promise<void> {
    if (!pageId) return this.leave();
    this.pending = { pageId, answer };
    this.messages = [];
    await this.loadPage(pageId);
  }

  private async finishRetake(outOfTime = false): Promise<void> {
    const { session } = this;
    if (!session) return;
    this.messages = [];
    const { data, messages } = await session.finish(outOfTime);
    this.title = session.lesson.name;
    this.eolData = data;
    this.outOfTime = outOfTime;
    this.messages = messages;
    this.pending = this.processData = this.endTime = undefined;
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'lesson' });

    Object.assign(this, getWaysOn(data));
    void this.content?.scrollToTop();
    this.logPageLoaded(this.LESSON_EOL, Translate.instant('addon.mod_lesson.congratulations'));
  }

  private async loadMenu(session: AddonModLessonPlayerSession): Promise<void> {
    if (this.loadingMenu) return;
    this.loadingMenu = true;
    try {
      this.lessonPages = await session.readPages();
    } catch (error) {
      if (!this.hasLeft) void CoreDomUtils.showErrorModalDefault(error, 'Error loading menu.');
    } finally {
      this.loadingMenu = false;
    }
  }

  /** Does what the user has to wait for, after everything that was begun before. */
  private async perform(defaultError: string, work: () => Promise<void>): Promise<void> {
    this.ongoing = this.ongoing.then(async () => {
      if (this.hasLeft || this.forceLeave) return;
      leaveContent(this.element);
      this.loaded = false;
      try {
        await work();
      } catch (error) {
        if (this.hasLeft) return;
        void CoreDomUtils.showErrorModalDefault(error, defaultError);
        if (error instanceof AddonModLessonRetakeGoneError) this.leave();
      } finally {
        this.loaded = true;
      }
    });
    await this.ongoing;
  }

  private leave(): void {
    this.forceLeave = true;
    void CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  private logPageLoaded(pageid: number, title: string): void {
    logView(
      this.lesson!,
      'mod_lesson_get_page_data',
      title,
      `/mod/lesson/view.php?id=${this.lesson!.id}&pageid=${pageid}`,
      { pageid },
    );
  }
}
