/*
 * Reads choices, their options and their results through the site's web services, and submits or
 * takes back answers. Options and results are stored under keys made from the id of the choice,
 * and the methods that invalidate them build the same keys. submitResponse and deleteResponses try
 * the online method first and supply a row for the offline table in case the answer has to wait.
 * Once the site has taken a change, the stored options are patched and the stored results made
 * old, so that later reads don't rest on the state before it.
 */
import { Injectable } from '@angular/core';
import { askSite } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { trySending } from '@/core/classes/send-or-store';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, updateStored } from '@/core/classes/site/invalidate';
import { CoreCourseModuleRecords } from '@/core/features/course/classes/module-records';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { addPendingResponse } from '../classes/pending-response';
import { ADDON_MOD_CHOICE_COMPONENT, AddonModChoiceShowResults } from '../constants';
import type { AddonModChoiceChoice, AddonModChoiceOption, AddonModChoiceResult } from '../types';
import { AddonModChoiceOffline } from './choice-offline';

const COMPONENT = ADDON_MOD_CHOICE_COMPONENT;

export interface AddonModChoiceReadOptions extends CoreCourseReadOptions {
  /** Id of the course module to which the stored answer of the site belongs. */
  cmId?: number;
}

/** Reads choices from the site, and sends answers. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceProvider {
  static readonly COMPONENT = COMPONENT;
  /**
   * The values of the enum again, for code that has this class but doesn't import the enum.
   */
  static readonly RESULTS_NOT = AddonModChoiceShowResults.NOT;
  static readonly RESULTS_AFTER_ANSWER = AddonModChoiceShowResults.AFTER_ANSWER;
  static readonly RESULTS_AFTER_CLOSE = AddonModChoiceShowResults.AFTER_CLOSE;
  static readonly RESULTS_ALWAYS = AddonModChoiceShowResults.ALWAYS;
  static readonly PUBLISH_ANONYMOUS = false;
  static readonly PUBLISH_NAMES = true;

  /**
   * getChoice and getChoiceById both read through this object and differ only in the field that
   * they match. The id of the course module and the id of the choice are different numbers and
   * can't be swapped.
   */
  private readonly records = new CoreCourseModuleRecords<AddonModChoiceChoice>(
    'mod_choice_get_choices_by_courses',
    'choices',
    COMPONENT,
    `${COMPONENT}:choice:`,
  );

  /**
   * Fields are set from top to bottom, so records must stay declared above this one and the next.
   */
  readonly getChoiceDataCacheKey = this.records.getCacheKey;
  /**
   * Without bind, a call through this service would run with the service as its this, instead of
   * the records object.
   */
  readonly invalidateChoiceData = this.records.invalidate.bind(this.records);

  /**
   * Reading, invalidating and patching the options all take their key from here, so they reach the
   * same stored answer. Choice 12 gives "qzaModChoice:options:12".
   */
  getChoiceOptionsCacheKey(choiceId: number): string {
    return `${COMPONENT}:options:${choiceId}`;
  }

  getChoiceResultsCacheKey(choiceId: number): string {
    return `${COMPONENT}:results:${choiceId}`;
  }

  getChoice(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModChoiceChoice> {
    return this.records.get(courseId, 'coursemodule', cmId, options);
  }

  getChoiceById(courseId: number, id: number, options?: CoreCourseReadOptions): Promise<AddonModChoiceChoice> {
    return this.records.get(courseId, 'id', id, options);
  }

  /** The options of a choice, and which of them the user has chosen. */
  async getOptions(
    choiceId: number,
    { cmId, readingStrategy, siteId }: AddonModChoiceReadOptions = {},
  ): Promise<AddonModChoiceOption[]> {
    const site = await CoreSites.getSite(siteId);
    // The presets of the reading strategy are spread last, so they win over the settings before
    // them.
    const { options } = await site.read<{ options: AddonModChoiceOption[] }>(
      'mod_choice_get_choice_options',
      { choiceid: choiceId },
      {
        cacheKey: this.getChoiceOptionsCacheKey(choiceId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        component: COMPONENT,
        componentId: cmId,
        typeExpected: 'record',
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    return options;
  }

  async getResults(
    choiceId: number,
    { cmId, readingStrategy, siteId }: AddonModChoiceReadOptions = {},
  ): Promise<AddonModChoiceResult[]> {
    const site = await CoreSites.getSite(siteId);
    // The site names this list options as well, but its entries are results, with the people who
    // chose each option. Unlike getOptions, this doesn't mark the data as rarely updated, since
    // answers of other people change it too.
    const { options } = await site.read<{ options: AddonModChoiceResult[] }>(
      'mod_choice_get_choice_results',
      { choiceid: choiceId },
      {
        cacheKey: this.getChoiceResultsCacheKey(choiceId),
        component: COMPONENT,
        componentId: cmId,
        typeExpected: 'record',
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    return options;
  }

  /** @param choice With its times in milliseconds. */
  canStudentSeeResults(
    { showresults, timeclose }: Pick<AddonModChoiceChoice, 'showresults' | 'timeclose'>,
    hasAnswered: boolean,
  ): boolean {
    // A closing time of 0 or none means that the choice doesn't close, so AFTER_CLOSE then gives
    // false; without the check, 0 would count as long past. A time left in seconds would look long
    // past as well. NOT matches no case and gives false.
    return (
      showresults === AddonModChoiceShowResults.ALWAYS ||
      (showresults === AddonModChoiceShowResults.AFTER_CLOSE && !!timeclose && timeclose <= CoreSiteClock.now()) ||
      (showresults === AddonModChoiceShowResults.AFTER_ANSWER && hasAnswered)
    );
  }

  /** Sends an answer. Answers true when the site has it, and false when it waits on the device. */
  async submitResponse(
    choiceId: number,
    name: string,
    courseId: number,
    responses: number[],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    // The site id is settled once, when the method is called, so sending, storing and forgetting
    // all use the same site even if the user switches meanwhile. The rows callback only builds the
    // row and saves nothing itself.
    return trySending({
      siteId,
      dropsOlderIfRefused: true,
      send: () => this.submitResponseOnline(choiceId, responses, siteId),
      rows: () => AddonModChoiceOffline.toResponseRow(choiceId, name, courseId, responses, false, siteId),
      forget: () => AddonModChoiceOffline.deleteResponse(choiceId, siteId),
    });
  }

  /**
   * Resolves only if the site's answer has content or its options match what was sent. If null
   * comes back after sending option 4 and the site still shows 4 as unchecked, this throws a
   * network error, which doesn't present the case as a refusal.
   */
  async submitResponseOnline(choiceId: number, responses: number[], siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { choiceid: choiceId, responses };
    const answer = await site.write<object | null>('mod_choice_submit_choice_response', params, {
      typeExpected: 'any',
    });
    // nothing in an empty answer tells that it comes from the site
    if (!Object.keys(answer ?? {}).length && (await this.lacksAnswer(choiceId, responses, siteId)))
      throw new CoreNetworkError();
    // Comes after the check, so an answer that the site lacks never reaches the stored options
    // this way.
    await this.updateAnswers(choiceId, { responses, deleting: 0 }, siteId);
  }

  /**
   * Takes answers back. Answers true when the site has done so, and false when that waits on the device.
   *
   * @param responses The answers to take back; when empty, all answers of the user.
   */
  async deleteResponses(
    choiceId: number,
    name: string,
    courseId: number,
    responses: number[] = [],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    // The row has the same key as a waiting answer, choice and user, so the table can't hold both.
    // For the same reason, forget removes whichever of the two is there.
    return trySending({
      siteId,
      dropsOlderIfRefused: true,
      send: () => this.deleteResponsesOnline(choiceId, responses, siteId),
      rows: () => AddonModChoiceOffline.toResponseRow(choiceId, name, courseId, responses, true, siteId),
      forget: () => AddonModChoiceOffline.deleteResponse(choiceId, siteId),
    });
  }

  async deleteResponsesOnline(choiceId: number, responses: number[], siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.write<{ status: boolean; warnings?: CoreWSExternalWarning[] }>(
      'mod_choice_delete_choice_responses',
      { choiceid: choiceId, responses },
      { membersExpected: { status: 'boolean' } },
    );
    // A refusal arrives here as a normal reply with status false, so it has to be turned into an
    // error. The first warning is spread last and replaces the default message and code where it
    // has its own; without warnings the defaults stay.
    if (!answer.status) {
      // The error code marks this as a refusal by the site. Without it, the app would try again for ever.
      throw new CoreWSError({
        message: 'Cannot delete responses.',
        errorcode: 'cannotdeleteresponses',
        ...answer.warnings?.at(0),
      });
    }
    await this.updateAnswers(choiceId, { responses, deleting: 1 }, siteId);
  }

  async invalidateOptions(choiceId: number, siteId?: string): Promise<void> {
    await invalidate(this.getChoiceOptionsCacheKey(choiceId), siteId);
  }

  async invalidateResults(choiceId: number, siteId?: string): Promise<void> {
    await invalidate(this.getChoiceResultsCacheKey(choiceId), siteId);
  }

  /** Makes everything about the activity old, files included, so that the site is asked again. */
  async invalidateContent(moduleId: number, courseId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    // Options and results are keyed by the id of the choice, but the caller has only that of the
    // module, so the record is needed first. If it can't be read, this rejects and nothing is
    // invalidated.
    const { id } = await this.getChoice(courseId, moduleId, { siteId });
    // The files are looked up by the id of the module, unlike the options and results.
    await CoreUtils.allPromises([
      this.invalidateChoiceData(courseId, siteId),
      this.invalidateOptions(id, siteId),
      this.invalidateResults(id, siteId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, moduleId),
    ]);
  }

  async logView(id: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_choice_view_choice', { choiceid: id }, COMPONENT, id, siteId);
  }

  /**
   * One option that differs is enough: with options 4, 5 and 7 and an answer of 4, the site must
   * show 4 as checked and 5 and 7 as unchecked, or this gives true. An empty list of options gives
   * false.
   */
  private async lacksAnswer(choiceId: number, responses: number[], siteId?: string): Promise<boolean> {
    const options = await askSite(() =>
      this.getOptions(choiceId, { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }),
    );
    return options.some(({ id, checked }) => checked !== responses.includes(id));
  }

  /** The site has taken an answer. If it can't be asked after that, the stored options still say so. */
  private async updateAnswers(
    choiceId: number,
    response: Parameters<typeof addPendingResponse>[1],
    siteId?: string,
  ): Promise<void> {
    // Replaces only the options and keeps whatever else the stored answer holds.
    const change = (answer: { options: AddonModChoiceOption[] }) => ({
      ...answer,
      options: addPendingResponse(answer.options, response),
    });
    await updateStored(this.getChoiceOptionsCacheKey(choiceId), change, siteId);
    // The new results can't be worked out on the device, so they are only made old. A failure here
    // is ignored because the site already has the change, and an error would make it look unsent.
    await CoreUtils.ignoreErrors(this.invalidateResults(choiceId, siteId));
  }
}

export const AddonModChoice = makeSingletonProxy(AddonModChoiceProvider);
