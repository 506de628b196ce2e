/*
 * Shows one survey as a form, sends what the user fills in, and loads the state again afterwards.
 * The values live in answers, keyed by the field names that formatQuestions gives, so the fields,
 * the validation and the submission share those names. Whether the form is open follows from
 * survey and hasOffline, which fetchContent must set before it reads isOpen. Answers that wait on
 * the device close the form just as answers on the site do.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreCourseAnswerSyncResult } from '@/core/features/course/classes/answer-sync';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_SURVEY_AUTO_SYNCED,
  ADDON_MOD_SURVEY_COMPONENT,
  type AddonModSurveySyncedData,
} from '../../constants';
import { AddonModSurveyPrefetchHandler } from '../../services/handlers/prefetch';
import { AddonModSurvey } from '../../services/survey';
import { AddonModSurveyHelper } from '../../services/survey-helper';
import { AddonModSurveyOffline } from '../../services/survey-offline';
import { AddonModSurveySync } from '../../services/survey-sync';
import type { AddonModSurveyFormattedQuestion, AddonModSurveySurvey } from '../../types';

/**
 * The values of a field in which nothing is chosen: the first one where an answer is required, the second one where it
 * isn't.
 */
const NOTHING = '-1';
const NO_ANSWER = '0';

/** A survey: its questions, until the user has answered them. */
@Component({
  selector: 'addon-mod-survey-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModSurveyIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit {
  override component = ADDON_MOD_SURVEY_COMPONENT;
  protected override pluginName = 'survey';
  protected override syncEventName = ADDON_MOD_SURVEY_AUTO_SYNCED;

  survey?: AddonModSurveySurvey;
  questions: AddonModSurveyFormattedQuestion[] = [];
  /** The values of the fields, by their names. */
  answers: Record<string, string> = {};

  protected currentUserId = CoreSites.getCurrentSiteUserId();

  /** Whether there is a form to fill in. */
  get isOpen(): boolean {
    return !!this.survey && !this.survey.surveydone && !this.hasOffline;
  }

  /** Whether there is room for a column for each option. */
  get isWide(): boolean {
    return CoreScreen.isTablet;
  }

  /**
   * The load isn't awaited, so the component is set up while its content is still on the way.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent(false, true);
  }

  /**
   * Blocks only on required fields. A question with a type is open while its value is -1, so '0'
   * counts as answered there; one without a type needs a text that isn't empty. Headings without a
   * name are skipped.
   */
  isValidResponse(): boolean {
    return !this.questions.some(({ name, required, type }) => {
      if (!required || !name) return false;
      return type ? parseInt(this.answers[name], 10) === Number(NOTHING) : !this.answers[name];
    });
  }

  async submit(): Promise<void> {
    const { survey, courseId, answers } = this;
    if (!survey) return;
    let loading: { dismiss(): Promise<unknown> } | undefined;
    try {
      await CoreDomUtils.showConfirm(Translate.instant('core.areyousure'));
      loading = await CoreDomUtils.showModalLoading('core.sending', true);
      const fields = Object.entries(answers).map(([key, value]) => ({ key, value }));
      // False means that the answers wait on the device, which isn't an error: the page is then
      // loaded again and the form closes because of hasOffline.
      const isOnline = await AddonModSurvey.submitAnswers(survey.id, survey.name, courseId, fields);
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: this.moduleName });

      // The order of the conditions matters: no download is tried while the answers are still on
      // the device or when the survey wasn't downloaded. If the download brings nothing new or
      // fails, the full refresh runs instead.
      if (isOnline && this.isPrefetched() && (await this.downloadAgain())) await this.showLoadingAndFetch();
      else await this.showLoadingAndRefresh();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_survey.cannotsubmitsurvey', true);
    } finally {
      await loading?.dismiss();
    }
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const { courseId, module } = this;
    const survey = await AddonModSurvey.getSurvey(courseId, module.id);
    // Must come before the sync, because sync() throws while no survey is set.
    this.showSurvey(survey);
    if (sync && (await this.syncActivity(showErrors))) {
      // The sync may have sent the answers, so surveydone can differ from the first read.
      this.showSurvey(await AddonModSurvey.getSurvey(courseId, module.id));
      this.checkCompletion();
    }
    await AddonModSurveySync.showSyncWarnings(AddonModSurveySync.getSyncId(survey.id, this.currentUserId));

    const { id, surveydone } = this.survey!;
    // For a finished survey the device isn't asked, and hasOffline becomes false. This has to be
    // set before the next lines, since isOpen reads it.
    this.hasOffline = !surveydone && (await AddonModSurveyOffline.hasAnswers(id));
    this.displayDescription = this.isOpen;
    if (this.isOpen) await this.fetchQuestions(id);
  }

  /**
   * Before the first load there is no survey id, so only the list of surveys of the course is
   * invalidated.
   */
  protected override async invalidateContent(): Promise<void> {
    await CoreUtils.allPromises([
      AddonModSurvey.invalidateSurveyData(this.courseId),
      this.survey && AddonModSurvey.invalidateQuestions(this.survey.id),
    ]);
  }

  protected override async sync(): Promise<CoreCourseAnswerSyncResult> {
    if (!this.survey) throw new CoreError('Cannot sync without a survey.');
    return AddonModSurveySync.syncSurvey(this.survey.id, this.currentUserId);
  }

  /**
   * Skips events about another survey or another user of the device. Until a survey is loaded, the
   * id is undefined and nothing matches.
   */
  protected override isRefreshSyncNeeded({ surveyId, userId }: AddonModSurveySyncedData): boolean {
    return surveyId === this.survey?.id && userId === this.currentUserId;
  }

  /**
   * A failed log on the site is ignored, and the analytics event still goes out.
   */
  protected override async logActivity(): Promise<void> {
    if (!this.survey) return;
    await CoreUtils.ignoreErrors(AddonModSurvey.logView(this.survey.id));
    void this.analyticsLogEvent('mod_survey_view_survey');
  }

  private showSurvey(survey: AddonModSurveySurvey): void {
    this.survey = survey;
    this.description = survey.intro;
    this.dataRetrieved.emit(survey);
  }

  private async fetchQuestions(surveyId: number): Promise<void> {
    const questions = AddonModSurveyHelper.formatQuestions(
      await AddonModSurvey.getQuestions(surveyId, { cmId: this.module.id }),
    );
    // the answers that the user gave before a refresh
    const { answers: given } = this;
    // The old values are picked up after the questions have arrived, so input made during the wait
    // is kept. Starting with an empty object drops values of fields that no longer exist.
    this.answers = {};
    for (const question of questions) {
      const { name, required, type, parent, multiArray, optionsArray } = question;
      const isAlone = !multiArray.length && !parent;
      // A value given before wins, even an empty one. Otherwise a required field starts at '-1', a
      // question of type 0 that stands alone at '', and the rest at '0'.
      if (name) this.answers[name] = given[name] ?? (required ? NOTHING : isAlone && !type ? '' : NO_ANSWER);
      if (isAlone && type > 0) question.optionsArray = optionsArray.map((option) => CoreTextUtils.cleanTags(option));
    }
    this.questions = questions;
  }

  /** Downloads the survey again. Answers false when there is nothing new, or the download fails. */
  private async downloadAgain(): Promise<boolean> {
    try {
      // Rejections are caught below and become false, so a failed download after a successful
      // submission isn't reported as a failure to submit.
      return await AddonModSurveySync.prefetchAfterUpdate(AddonModSurveyPrefetchHandler, this.module, this.courseId);
    } catch {
      return false;
    }
  }
}
