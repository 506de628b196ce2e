/*
 * Shows a choice and lets the user answer it, change the answer or take it back. Loading sends a
 * waiting answer first if asked to, then reads the choice, the options and the results in that
 * order, as each step uses fields set by the one before. Saving and deleting go through one method
 * that waits for a running sync, makes the change and then loads again. The last saved answer is
 * remembered beside the current one, so that a reload can tell an unsaved selection and put it
 * back.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreCourseAnswerSyncResult } from '@/core/features/course/classes/answer-sync';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { addPendingResponse } from '../../classes/pending-response';
import {
  ADDON_MOD_CHOICE_AUTO_SYNCED,
  ADDON_MOD_CHOICE_COMPONENT,
  AddonModChoiceShowResults,
  type AddonModChoiceSyncedData,
} from '../../constants';
import { AddonModChoice } from '../../services/choice';
import { AddonModChoiceOffline } from '../../services/choice-offline';
import { AddonModChoiceSync } from '../../services/choice-sync';
import { AddonModChoicePrefetchHandler } from '../../services/handlers/prefetch';
import type { AddonModChoiceChoice, AddonModChoiceOption, AddonModChoiceResult } from '../../types';

const VIEW = 'mod_choice_view_choice';
/**
 * Marks that no option is selected where just one may be chosen. getAnswer turns it into an empty
 * list.
 */
const NO_OPTION = -1;

interface ShownResult extends AddonModChoiceResult {
  percentageamountfixed: string;
  /** Whether the list of people who have chosen it is open. */
  expanded?: boolean;
}

/** A choice, with its options and results. */
@Component({
  selector: 'addon-mod-choice-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModChoiceIndexComponent extends CoreCourseModuleMainActivityComponent implements OnInit {
  override component = ADDON_MOD_CHOICE_COMPONENT;
  protected override pluginName = 'choice';
  protected override syncEventName = ADDON_MOD_CHOICE_AUTO_SYNCED;

  /** The choice, with its times in milliseconds. */
  choice?: AddonModChoiceChoice;
  /** The options, with the answer that waits on the device. */
  options: AddonModChoiceOption[] = [];
  /**
   * Counts where one option may be chosen. With several, the checked fields of the options hold
   * the answer instead.
   */
  selectedOption = { id: NO_OPTION };
  choiceNotOpenYet = false;
  choiceClosed = false;
  canEdit = false;
  canDelete = false;
  canSeeResults = false;
  /** Key of the text that says who will see the answers. */
  publishInfo?: string;
  openTimeReadable = '';
  closeTimeReadable = '';
  results: ShownResult[] = [];
  data: number[] = [];
  labels: string[] = [];

  /**
   * In milliseconds, and read again at each load, so that a page left open notices when the choice
   * opens or closes.
   */
  protected now = CoreSiteClock.now();
  protected userId = CoreSites.getCurrentSiteUserId();
  /** Whether the site has an answer of the user already. */
  protected hasAnsweredOnline = false;
  /** The ids of the chosen options as they were read or saved last. */
  private savedAnswer: number[] = [];

  get chosenOptions(): AddonModChoiceOption[] {
    return this.options.filter(({ checked }) => checked);
  }

  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadContent(false, true);
  }

  canSave(): boolean {
    return !!this.choice && this.getAnswer().length > 0;
  }

  async save(): Promise<void> {
    const { choice, courseId } = this;
    if (!choice) return;
    // An answer that can't be changed later needs the user's consent. Declining rejects the
    // dialog's promise, which promiseWorks turns into false.
    if (
      !choice.allowupdate &&
      !(await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(Translate.instant('core.areyousure'))))
    )
      return;
    await this.change({ notify: 'choicesaved' }, async () => {
      const isOnline = await AddonModChoice.submitResponse(choice.id, choice.name, courseId, this.getAnswer());
      // Must come before the reload, which would otherwise take this answer for an unsaved one and
      // select it over what it reads.
      this.savedAnswer = this.getAnswer();
      // An answer that waits on the device can't have completed the activity yet, so the site is
      // not asked.
      if (isOnline) {
        CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: this.moduleName });
        this.checkCompletion();
      }
      await this.updateAfterSave(isOnline);
    });
  }

  async delete(): Promise<void> {
    const { choice, courseId } = this;
    if (!choice || !(await CoreUtils.promiseWorks(CoreDomUtils.showDeleteConfirm()))) return;
    await this.change({ action: 'delchoice' }, async () => {
      await AddonModChoice.deleteResponses(choice.id, choice.name, courseId);
      // The options still show the deleted answer here. Noting it as saved keeps fetchOptions from
      // selecting it again after the reload.
      this.savedAnswer = this.getAnswer();
      await this.refreshContent();
    });
  }

  toggle(result: ShownResult): void {
    result.expanded = !result.expanded;
  }

  protected override async fetchContent(_refresh?: boolean, sync = false, showErrors = false): Promise<void> {
    const { courseId, module } = this;
    this.now = CoreSiteClock.now();
    let choice = await AddonModChoice.getChoice(courseId, module.id);
    this.choice ??= choice; // the sync below needs it
    if (sync && (await this.syncActivity(showErrors))) {
      // The sync has changed what the site holds, so the choice is read a second time.
      choice = await AddonModChoice.getChoice(courseId, module.id);
      this.checkCompletion();
    }
    await AddonModChoiceSync.showSyncWarnings(AddonModChoiceSync.getSyncId(choice.id, this.userId));

    // The site counts in seconds and the clock here in milliseconds: 1700000000 becomes
    // 1700000000000. The times go into a new object, so that the one that was read keeps its
    // seconds and can't be multiplied twice.
    const timeopen = (choice.timeopen ?? 0) * 1000;
    const timeclose = (choice.timeclose ?? 0) * 1000;
    this.choice = choice = { ...choice, timeopen, timeclose };
    this.openTimeReadable = CoreTimeUtils.userDate(timeopen);
    this.closeTimeReadable = CoreTimeUtils.userDate(timeclose);
    this.description = choice.intro;
    this.choiceNotOpenYet = timeopen > this.now;
    // A closing time of 0 means that the choice doesn't close. At the exact closing time it counts
    // as closed, and at the exact opening time as open.
    this.choiceClosed = !!timeclose && timeclose <= this.now;
    this.dataRetrieved.emit(choice);

    // Needed before fetchOptions, which adds the waiting answer when this is set. fetchResults
    // comes last because it relies on hasAnsweredOnline from fetchOptions.
    this.hasOffline = await AddonModChoiceOffline.hasResponse(choice.id);
    await this.fetchOptions(choice);
    await this.fetchResults(choice);
  }

  protected override async invalidateContent(): Promise<void> {
    // Before the first load there is no choice yet, and then just the data of the course's choices
    // is invalidated.
    const { choice, courseId } = this;
    await CoreUtils.allPromises([
      AddonModChoice.invalidateChoiceData(courseId),
      choice && AddonModChoice.invalidateOptions(choice.id),
      choice && AddonModChoice.invalidateResults(choice.id),
    ]);
  }

  protected override async sync(): Promise<CoreCourseAnswerSyncResult> {
    if (!this.choice) throw new CoreError('Cannot sync without a choice.');
    return AddonModChoiceSync.syncChoice(this.choice.id, this.userId);
  }

  protected override isRefreshSyncNeeded({ choiceId, userId }: AddonModChoiceSyncedData): boolean {
    // Syncs of other choices, or for another user of the site, must not reload this page.
    return choiceId === this.choice?.id && userId === this.userId;
  }

  protected override async logActivity(): Promise<void> {
    if (!this.choice) return;
    await AddonModChoice.logView(this.choice.id);
    void this.analyticsLogEvent(VIEW);
  }

  private async fetchOptions(choice: AddonModChoiceChoice): Promise<void> {
    const options = await AddonModChoice.getOptions(choice.id, { cmId: this.module.id });
    // Has to be read before the options are replaced, as it is taken from what the page shows now.
    // If 3 was saved and the user has also ticked 5, "3,5" differs from "3" and the selection
    // counts as unsaved.
    const answer = this.getAnswer();
    const isUnsaved = answer.join() !== this.savedAnswer.join();
    // Taken from the options as the site gave them, before a waiting answer is added, since the
    // site decides on results by the answers it has.
    this.hasAnsweredOnline = options.some(({ checked }) => checked);
    this.options = this.hasOffline
      ? addPendingResponse(options, await AddonModChoiceOffline.getResponse(choice.id))
      : options;

    const [chosen] = this.chosenOptions;
    const isOpen = !this.choiceNotOpenYet && !this.choiceClosed;
    this.selectedOption = { id: !choice.allowmultiple && chosen ? chosen.id : NO_OPTION };
    // Where answers can't be changed, one that waits on the device blocks editing just as one on
    // the site does.
    this.canEdit = isOpen && (!!choice.allowupdate || !chosen);
    this.canDelete = isOpen && !!choice.allowupdate && !!chosen;
    this.publishInfo = this.canEdit ? getPublishInfo(choice) : undefined;
    // Noted before the user's selection is put back, so that this selection still counts as
    // unsaved at the next refresh.
    this.savedAnswer = this.getAnswer();
    if (isUnsaved && this.canEdit) this.choose(answer);
  }

  /** Chooses again what the user had chosen before a refresh. An older answer may have been sent at that moment. */
  private choose(answer: number[]): void {
    // Disabled options can't be chosen again. With several answers they keep the state just read.
    // With one, the selection just read stays if the earlier option is no longer available.
    const available = this.options.filter(({ disabled }) => !disabled);
    if (this.choice?.allowmultiple) for (const option of available) option.checked = answer.includes(option.id);
    else this.selectedOption.id = available.find(({ id }) => answer.includes(id))?.id ?? this.selectedOption.id;
  }

  private async fetchResults(choice: AddonModChoiceChoice): Promise<void> {
    if (this.choiceNotOpenYet) {
      this.canSeeResults = false;
      return;
    }
    const results = await AddonModChoice.getResults(choice.id, { cmId: this.module.id });
    // Rounds to one decimal for display, so 33.333 becomes "33.3". The lists of counts and labels
    // below keep the same order, so that an index means the same option in both.
    this.results = results.map((result) => ({ ...result, percentageamountfixed: result.percentageamount.toFixed(1) }));
    this.data = results.map(({ numberofuser }) => numberofuser);
    this.labels = results.map(({ text }) => text);
    // A count above zero shows that the site has already given out results. Without one, the
    // settings of the choice decide.
    this.canSeeResults =
      this.data.some((count) => count > 0) || AddonModChoice.canStudentSeeResults(choice, this.hasAnsweredOnline);
  }

  private getAnswer(): number[] {
    const { choice, chosenOptions, selectedOption } = this;
    if (choice?.allowmultiple) return chosenOptions.map(({ id }) => id);
    return selectedOption.id === NO_OPTION ? [] : [selectedOption.id];
  }

  private async change(analyticsData: Record<string, string>, change: () => Promise<void>): Promise<void> {
    await CoreDomUtils.showOperationModals(
      'core.sending',
      true,
      async () => {
        // An older answer may be on its way to the site, and must not arrive after this one.
        await AddonModChoiceSync.waitForSync(
          AddonModChoiceSync.getSyncId(this.choice?.id ?? 0, this.userId),
          this.siteId,
        );
        // If this throws, the page neither scrolls nor logs the event, and the error goes to the
        // modal helper.
        await change();
        void this.content?.scrollToTop();
        void this.analyticsLogEvent(VIEW, { data: analyticsData });
      },
      'addon.mod_choice.cannotsubmit',
    );
  }

  /** @param isOnline Whether the site has the answer. Otherwise it waits on the device. */
  private async updateAfterSave(isOnline: boolean): Promise<void> {
    // The downloaded copy is brought up to date when the site has the answer. An answer that waits
    // is added when the options are read, so a plain refresh is enough.
    if (isOnline && this.isPrefetched()) {
      try {
        await AddonModChoiceSync.prefetchAfterUpdate(AddonModChoicePrefetchHandler, this.module, this.courseId);
        // The await matters: without it, a failure while loading would skip the catch and the full
        // refresh below.
        return await this.showLoadingAndFetch();
      } catch {
        // when the downloaded copy can't be updated, everything is read anew
      }
    }
    await this.refreshContent();
  }
}

/** A text that says before the user answers who will see the results. */
function getPublishInfo({ showresults, publish }: AddonModChoiceChoice): string | undefined {
  // Results that are not shown need no word on names. Otherwise the key is put together from two
  // settings: results after closing, without publish, give
  // "addon.mod_choice.publishinfoanonclose". For the remaining settings there is no text.
  if (showresults === AddonModChoiceShowResults.NOT) return 'addon.mod_choice.publishinfonever';
  const kind = publish ? 'full' : 'anon';
  if (showresults === AddonModChoiceShowResults.AFTER_ANSWER) return `addon.mod_choice.publishinfo${kind}after`;
  return showresults === AddonModChoiceShowResults.AFTER_CLOSE ? `addon.mod_choice.publishinfo${kind}close` : undefined;
}
