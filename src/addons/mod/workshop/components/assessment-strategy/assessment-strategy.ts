/*
 * Loads one assessment, lets the reviewer change it when `edit` is set, and sends it or keeps it
 * on the device. Starting up finds the component of the strategy, blocks syncs and then loads:
 * answers waiting on the device are laid over those of the site, and the strategy's handler turns
 * them into `selectedValues`. The strategy's form receives these through `data`, while `original`
 * keeps a copy against which changes are measured. Saving checks the answers before it uploads
 * files and updates the site, or builds a row to store. Destroying the component lifts the block
 * on syncs.
 */
import { Component, ElementRef, Input, type OnDestroy, type OnInit, type Type, ViewChild } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreError } from '@/core/classes/errors/error';
import { trySending } from '@/core/classes/send-or-store';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { hasSameFiles } from '../../classes/same-files';
import { WEIGHTS } from '../../classes/weights';
import {
  ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED,
  ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED,
  ADDON_MOD_WORKSHOP_COMPONENT,
  AddonModWorkshopOverallFeedbackMode as FeedbackMode,
} from '../../constants';
import { AddonWorkshopAssessmentStrategyDelegate } from '../../services/assessment-strategy-delegate';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import { storeFilledIn } from '../../services/workshop/stored-answers';
import { AddonModWorkshopSync } from '../../services/workshop-sync';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopAssessmentData,
  AddonModWorkshopAssessmentForm,
  AddonModWorkshopFieldErrors,
  AddonModWorkshopSelectedValue,
  AddonModWorkshopWorkshop,
} from '../../types';

/**
 * An assessment, which the reviewer may fill in. What depends on the way of grading is shown by the component of its
 * handler.
 */
@Component({
  selector: 'addon-mod-workshop-assessment-strategy',
  templateUrl: './assessment-strategy.html',
  styleUrl: './assessment-strategy.scss',
  standalone: false,
})
export class AddonModWorkshopAssessmentStrategyComponent implements OnInit, OnDestroy {
  @Input({ required: true }) workshop!: AddonModWorkshopWorkshop;
  @Input({ required: true }) access!: AddonModWorkshopAccess;
  @Input() assessmentId?: number;
  /** Who assesses. */
  @Input() userId?: number;
  @Input() strategy?: string;
  @Input() edit = false;

  readonly component = ADDON_MOD_WORKSHOP_COMPONENT;
  /** What the form of the way of grading is given. */
  data = {
    workshopId: 0,
    assessment: undefined as AddonModWorkshopAssessment | undefined,
    edit: false,
    selectedValues: [] as AddonModWorkshopSelectedValue[],
    fieldErrors: {} as AddonModWorkshopFieldErrors,
    strategy: '',
    moduleId: 0,
    courseId: undefined as number | undefined,
  };
  strategyComponent?: Type<unknown>;
  notSupported = false;
  loaded = false;
  hasOverallFeedback = false;
  isFeedbackRequired = false;
  readonly feedbackControl = new FormControl<string | null>(null);
  files: CoreFileEntry[] = [];
  /** Empty unless the user may choose one. */
  weights: readonly number[] = [];
  weight = 1;

  @ViewChild('assessmentForm') private formElement?: ElementRef<HTMLFormElement>;

  /**
   * Kept apart from the control and updated by `onFeedbackChange`; comparing and sending both read
   * this field, so `load` has to set it together with the control.
   */
  private feedbackText = '';
  /** Whether the form may have begun with what the site's filters have made of the texts. */
  private isFiltered = false;
  /**
   * The state at the last load. `hasDataChanged` compares with it, so it must not share arrays or
   * values with what the user edits.
   */
  private original = {
    text: '',
    files: [] as CoreFileEntry[],
    weight: 1,
    selectedValues: [] as AddonModWorkshopSelectedValue[],
  };
  /**
   * Remembered at creation, so that saving and cleaning up address the same site even if the
   * current one changes meanwhile.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  private invalidatedObserver?: CoreEventObserver;
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    const { workshop, edit, assessmentId, strategy } = this;
    // Without an id or a strategy there is nothing to read; `loaded` is set all the same, so that
    // waiting ends.
    if (!assessmentId || !strategy) {
      this.loaded = true;
      return;
    }

    Object.assign(this.data, {
      workshopId: workshop.id,
      edit,
      strategy,
      moduleId: workshop.coursemodule,
      courseId: workshop.course,
    });
    const strategyComponent = await AddonWorkshopAssessmentStrategyDelegate.getComponentForPlugin(strategy);
    if (!strategyComponent) {
      // A strategy that the delegate supports but that yields no component leaves `notSupported`
      // false.
      this.notSupported = !AddonWorkshopAssessmentStrategyDelegate.isPluginSupported(strategy);
      this.loaded = true;
      return;
    }

    this.hasOverallFeedback = !!workshop.overallfeedbackmode;
    this.isFeedbackRequired = workshop.overallfeedbackmode === FeedbackMode.ENABLED_REQUIRED;
    if (edit && this.access.canallocate) this.weights = WEIGHTS;
    try {
      // Must come before loading: a sync that is still running could otherwise change the stored
      // answers while they are being read.
      await this.blockSync();
      await this.load(assessmentId);
      // Set after the load has succeeded, so that the strategy's form starts with its assessment
      // and values in place.
      this.strategyComponent = strategyComponent;
      this.invalidatedObserver = CoreEvents.on(
        ADDON_MOD_WORKSHOP_ASSESSMENT_INVALIDATED,
        () => {
          // Nothing is loaded while the user is writing, as it would replace the text. If the assessment can't be read,
          // the old one stays.
          if (!this.isDestroyed && !this.hasDataChanged()) void CoreUtils.ignoreErrors(this.load(assessmentId));
        },
        this.siteId,
      );
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error loading assessment.');
    } finally {
      this.loaded = true;
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.invalidatedObserver?.off();
    CoreFileUploader.clearTmpFiles(this.files);
    // Only an editable assessment has blocked syncs and filled the file session, so a read-only
    // one has nothing to release.
    if (!this.edit || !this.assessmentId) return;
    CoreFileSession.clearFiles(ADDON_MOD_WORKSHOP_COMPONENT, this.fileSessionId, this.siteId);
    CoreSync.unblockOperation(ADDON_MOD_WORKSHOP_COMPONENT, this.workshop.id, this.syncOperation, this.siteId);
  }

  onFeedbackChange(text?: string | null): void {
    this.feedbackText = text ?? '';
  }

  hasDataChanged(): boolean {
    const {
      loaded,
      workshop: { strategy },
      edit,
      access,
      weight,
      original,
      data,
      files,
    } = this;
    // Without an assessment in `data` there is no baseline yet, so nothing counts as changed.
    if (!loaded || !strategy || !edit || !data.assessment) return false;
    // Both texts are in the form that the site keeps, so rewritten file addresses make no
    // difference. The weight counts only for users who can allocate: for them, going from 1 to 2
    // is a change.
    return (
      !isSameText(original.text, this.getFeedbackToSend()) ||
      (!!access.canallocate && weight !== original.weight) ||
      !hasSameFiles(files, original.files) ||
      AddonWorkshopAssessmentStrategyDelegate.hasDataChanged(strategy, original.selectedValues, data.selectedValues)
    );
  }

  /** The user leaves without saving. */
  discard(): void {
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
  }

  /** Sends the assessment, or keeps it on the device. When that fails, the user is told why, and it rejects. */
  async saveAssessment(): Promise<void> {
    const {
      assessmentId,
      data: { assessment },
      siteId,
      workshop: { id: workshopId },
    } = this;
    if (!assessmentId || !assessment?.form) return;

    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    // Messages of an earlier attempt are removed, as `prepareData` sets them anew if the answers
    // are still incomplete.
    this.data.fieldErrors = {};
    try {
      const isSent = await this.send(assessmentId, assessment.form);
      // `isSent` is false when the assessment was kept on the device. Its stored files are then
      // still needed, which is why they are deleted only after a real upload.
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, isSent, siteId);
      // the assessment is saved, so errors are ignored
      if (isSent)
        await CoreUtils.ignoreErrors(
          AddonModWorkshopHelper.deleteAssessmentStoredFiles(workshopId, assessmentId, siteId),
        );
      const userId = CoreSites.getCurrentSiteUserId();
      CoreEvents.trigger(ADDON_MOD_WORKSHOP_ASSESSMENT_SAVED, { workshopId, assessmentId, userId }, siteId);
      CoreFileUploader.clearTmpFiles(this.files);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error saving assessment.');
      // Passed on after the message, so that the caller can tell a failed save from a finished one
      // and doesn't carry on as if it were saved.
      throw error;
    } finally {
      void modal.dismiss();
    }
  }

  /**
   * Workshop 7 and assessment 31 give `7_31`. Setting and clearing the session files must use the
   * same key.
   */
  private get fileSessionId(): string {
    return `${this.workshop.id}_${this.assessmentId}`;
  }

  private get syncOperation(): string {
    return `assessment-form-${this.assessmentId}`;
  }

  /** Blocks syncs of the workshop: they could send a stored version while the user is writing a newer one. */
  private async blockSync(): Promise<void> {
    const {
      workshop: { id },
      siteId,
      edit,
      isDestroyed,
    } = this;
    // The component can be destroyed while `ngOnInit` waits for the strategy's component. A block
    // set after that would stay, since `ngOnDestroy` has already run.
    if (!edit || isDestroyed) return;
    // Blocking comes before waiting, so that no new sync can start between the end of the running
    // one and the block.
    CoreSync.blockOperation(ADDON_MOD_WORKSHOP_COMPONENT, id, this.syncOperation, siteId);
    await AddonModWorkshopSync.waitForSync(id, siteId);
  }

  private async load(assessmentId: number): Promise<void> {
    const { workshop, edit, access, strategy = '' } = this;
    const assessment = await this.readAssessment(assessmentId);
    if (!assessment.form) return;
    if (edit) {
      // Has to happen before the values are read below, because the handler takes them from
      // `form.current`, which this replaces.
      await this.applyOffline(assessment, assessment.form);
      this.feedbackText = assessment.feedbackauthor ?? '';
      this.feedbackControl.setValue(this.feedbackText);
    }
    // If the handler fails, the list is empty, and the base of the strategy forms then shows no
    // rows, as it skips criteria without a value.
    const selectedValues = await CoreUtils.ignoreErrors(
      AddonWorkshopAssessmentStrategyDelegate.getOriginalValues(strategy, assessment.form, workshop.id),
      [],
    );
    // Assigned before `original` is built: `getFeedbackToSend` looks up the feedback's files in
    // `data.assessment`.
    this.data.assessment = assessment;
    this.data.selectedValues = selectedValues;
    // One array is shared by this component, the assessment and the file session, so `original`
    // below takes a copy of it; otherwise added or removed files would go unnoticed.
    this.files = assessment.feedbackattachmentfiles ??= [];
    if (edit) CoreFileSession.setFiles(ADDON_MOD_WORKSHOP_COMPONENT, this.fileSessionId, this.files, this.siteId);
    if (access.canallocate) this.weight = assessment.weight ?? 1;
    this.original = {
      text: this.getFeedbackToSend(),
      files: [...this.files],
      weight: this.weight,
      selectedValues: CoreUtils.clone(selectedValues),
    };
  }

  /** Who assesses begins with what was written, if the site can be asked, but sees the aspects as everybody does. */
  private async readAssessment(assessmentId: number): Promise<AddonModWorkshopAssessment> {
    const {
      workshop: { id, coursemodule: cmId },
      userId,
      edit,
    } = this;
    const read = (readingStrategy?: CoreSitesReadingStrategy): Promise<AddonModWorkshopAssessment> =>
      AddonModWorkshopHelper.getReviewerAssessmentById(id, assessmentId, { userId, cmId, readingStrategy });
    const assessment = await read();
    const { form, feedbackauthor } = assessment;
    // without a word in it, it needn't wait for the site
    if (!edit || !form || !(feedbackauthor || form.current.some(({ peercomment }) => peercomment))) return assessment;
    // A failure here is no reason to stop: the first answer is used instead, and `isFiltered`
    // records that its texts may not be what was written.
    const written = await CoreUtils.ignoreErrors(read(CoreSitesReadingStrategy.AS_WRITTEN));
    this.isFiltered = !written?.form;
    // The criteria stay those of the first answer; the saved answers and the rest of the
    // assessment come from the second.
    return written?.form ? { ...written, form: { ...form, current: written.form.current } } : assessment;
  }

  /** Shows what waits on the device in place of what the site has. */
  private async applyOffline(
    assessment: AddonModWorkshopAssessment,
    form: AddonModWorkshopAssessmentForm,
  ): Promise<void> {
    const { id } = this.workshop;
    const stored = await CoreUtils.ignoreErrors(AddonModWorkshopOffline.getAssessment(id, assessment.id));
    if (!stored) return;
    this.isFiltered = true;

    // Feedback was stored in the site's form, so its file addresses are put back for showing. An
    // absent text becomes an empty one.
    const { feedbackauthor, weight, feedbackauthorattachmentsid: files } = stored.inputdata;
    assessment.feedbackauthor = CoreTextUtils.replacePluginfileUrls(
      String(feedbackauthor ?? ''),
      assessment.feedbackcontentfiles,
    );
    if (this.access.canallocate && weight !== undefined) assessment.weight = Number(weight);
    // Stored answers are flat, with names such as `grade__idx_0`. They are passed on as pairs of
    // name and text, so a 3 becomes '3', and the handler turns it into a number again.
    form.current = AddonModWorkshop.parseFields(
      Object.entries(stored.inputdata).map(([name, value]) => ({ name, value: String(value) })),
    );
    assessment.feedbackattachmentfiles =
      typeof files === 'object'
        ? await AddonModWorkshopHelper.getAssessmentFilesFromOfflineFilesObject(files, id, assessment.id)
        : []; // it waits without files
  }

  /** The feedback as the site keeps it. */
  private getFeedbackToSend(): string {
    return CoreTextUtils.restorePluginfileUrls(this.feedbackText, this.data.assessment?.feedbackcontentfiles);
  }

  /** Answers whether the site has it. */
  private async send(assessmentId: number, form: AddonModWorkshopAssessmentForm): Promise<boolean> {
    const {
      workshop: { id, course },
      siteId,
      files,
      userId,
    } = this;
    // checked before the files are sent, as that can take long
    const data = await this.prepareData(form);
    const options = { userId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    // Handed over as a function, so the site is asked for its current files only if `locateFiles`
    // calls it.
    const readFiles = async (): Promise<CoreFileEntry[] | undefined> =>
      (await AddonModWorkshopHelper.findAssessment(id, assessmentId, options)).feedbackattachmentfiles;
    return trySending({
      siteId,
      mustWait: this.isFiltered, // the sync that follows sends what was written
      dropsOlderIfRefused: true, // its files are replaced
      send: async () => {
        const current = await AddonModWorkshopHelper.locateFiles(files, readFiles);
        // Files go first, because the update needs the id that this returns.
        const feedbackauthorattachmentsid = await AddonModWorkshopHelper.uploadOrStoreAssessmentFiles(
          id,
          assessmentId,
          current,
          false,
          siteId,
        );
        await AddonModWorkshop.updateAssessmentOnline(assessmentId, { ...data, feedbackauthorattachmentsid }, siteId);
        // Runs once the site has accepted the update, so a refused assessment isn't recorded as
        // filled in.
        await storeFilledIn(id, assessmentId, data, files, siteId);
      },
      rows: async () => {
        // The flag is true here and false above: files are stored on the device instead of
        // uploaded, and what describes them goes into the row.
        const feedbackauthorattachmentsid = await AddonModWorkshopHelper.uploadOrStoreAssessmentFiles(
          id,
          assessmentId,
          files,
          true,
          siteId,
        );
        const inputData = { ...data, feedbackauthorattachmentsid };
        return AddonModWorkshopOffline.toAssessmentRow(id, assessmentId, course, inputData, siteId);
      },
      forget: () => AddonModWorkshopOffline.deleteAssessment(id, assessmentId, siteId),
    });
  }

  /** All but the files. */
  private async prepareData(form: AddonModWorkshopAssessmentForm): Promise<AddonModWorkshopAssessmentData> {
    const {
      workshop,
      data: { selectedValues },
      access,
      weight,
    } = this;
    try {
      const data = await AddonModWorkshopHelper.prepareAssessmentData(
        workshop,
        selectedValues,
        this.getFeedbackToSend(),
        form,
      );
      // The weight is left out for users who can't allocate, so theirs is not sent as the default
      // of 1.
      return access.canallocate ? { ...data, weight } : data;
    } catch (error) {
      // Handlers reject with a record such as `grade_0` and its message when an answer is missing.
      // That goes to the fields, and a general error takes its place for the dialog; real errors
      // pass unchanged.
      if (error instanceof Error) throw error;
      this.data.fieldErrors = error as AddonModWorkshopFieldErrors;
      // after the messages have appeared in the form
      setTimeout(() => this.formElement && void CoreDom.scrollToInputError(this.formElement.nativeElement));
      throw new CoreError(Translate.instant('core.errorinvalidform'));
    }
  }
}
