/*
 * Drives the form for one workshop submission, from reading its latest version to handing over
 * what the user saves. Opening the page finds the workshop, blocks its sync, waits for a sync that
 * is already running, and only then reads the site's version and applies what waits on the device.
 * What the form begins with is also kept as the original, and both saving and leaving compare the
 * form with it to see whether there is anything to send or to confirm. A flag set on destruction
 * is checked after the slow steps of opening, so that a page that has gone neither navigates nor
 * shows errors.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { getPageContext } from '../../classes/page-context';
import { hasSameFiles } from '../../classes/same-files';
import {
  ADDON_MOD_WORKSHOP_COMPONENT,
  ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED,
  AddonModWorkshopSubmissionType as SubmissionType,
} from '../../constants';
import { AddonModWorkshop } from '../../services/workshop';
import { AddonModWorkshopHelper } from '../../services/workshop-helper';
import { AddonModWorkshopOffline } from '../../services/workshop-offline';
import { AddonModWorkshopSync } from '../../services/workshop-sync';
import type { AddonModWorkshopAccess, AddonModWorkshopSubmissionData, AddonModWorkshopWorkshop } from '../../types';
import { saveSubmission } from './save';

/** Where users hand in, and change what they have handed in. Nobody syncs the workshop meanwhile. */
@Component({
  selector: 'page-addon-mod-workshop-edit-submission',
  templateUrl: './edit-submission.html',
  styleUrl: './edit-submission.scss',
  standalone: false,
})
export class AddonModWorkshopEditSubmissionPage implements OnInit, OnDestroy, CanLeave {
  readonly component = ADDON_MOD_WORKSHOP_COMPONENT;
  readonly editForm = new FormGroup({
    title: new FormControl('', { nonNullable: true }),
    content: new FormControl<string | null>(null),
  });
  workshop?: AddonModWorkshopWorkshop;
  /** 0 for a new submission. */
  submissionId = 0;
  textAvailable = false;
  textRequired = false;
  fileAvailable = false;
  fileRequired = false;
  attachments: CoreFileEntry[] = [];
  /** Tells the drafts of submissions apart. */
  editorExtraParams: Record<string, unknown> = {};
  loaded = false;

  @ViewChild('editFormEl') private formElement?: ElementRef<HTMLFormElement>;

  /**
   * The version that the form began with. Saving needs its content files to restore the links in
   * the text.
   */
  private submission?: AddonModWorkshopSubmissionData;
  /**
   * Begins as empty as the form does, so for a new submission whatever the user enters counts as a
   * change.
   */
  private original = { title: '', content: '', files: [] as CoreFileEntry[] };
  /**
   * Lets the page's own navigation pass canLeave without a question.
   */
  private forceLeave = false;
  /** Whether the form may have begun with what the site's filters have made of the texts. */
  private isFiltered = false;
  private isSaving = false;
  private isDestroyed = false;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  /**
   * Taken once, so that what finishes after a switch of sites, such as lifting the block, still
   * concerns the site that the page was opened on.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();

  async ngOnInit(): Promise<void> {
    const { route, siteId } = this;
    try {
      // A missing or negative id becomes 0: for -5, Math.max(-5, 0) gives 0, which opens the form
      // for a new submission.
      this.submissionId = Math.max(CoreNavigator.getRouteNumberParam('submissionId', { route }) ?? 0, 0);
      if (this.submissionId) this.editorExtraParams = { id: this.submissionId };
      const { workshop, access } = await getPageContext(route);
      // Must come before the block below. If the page has gone, ngOnDestroy has already run
      // without a workshop to unblock, and a block set now would stay.
      if (this.isDestroyed) return;
      // Set before blocking, as ngOnDestroy lifts the block only when it finds the workshop here.
      this.workshop = workshop;
      CoreSync.blockOperation(ADDON_MOD_WORKSHOP_COMPONENT, workshop.id, 'edit', siteId);
      // The block comes before this wait, so that no further sync gets between the end of the
      // running one and the reading of the data.
      const result = await AddonModWorkshopSync.waitForSync(workshop.id, siteId);
      if (this.isDestroyed) return;
      // The sync has just sent what was a new submission a moment ago. The previous page shows it as the site has it.
      if (!this.submissionId && result?.updated) return await this.leaveWithoutCheck();

      const isAllowed = await this.load(workshop, access);
      if (this.isDestroyed) return;
      // Awaited inside the try, so that a failure to leave is handled by the catch as well.
      if (!isAllowed) return await this.leaveWithoutCheck();
      this.loaded = true;
      await this.logView(workshop);
    } catch (error) {
      if (this.isDestroyed) return;
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
      await this.leaveWithoutCheck();
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    // The arguments have to match those given to blockOperation. Without a workshop nothing was
    // blocked.
    if (this.workshop) CoreSync.unblockOperation(ADDON_MOD_WORKSHOP_COMPONENT, this.workshop.id, 'edit', this.siteId);
  }

  /** Asked before the page is left. Rejects when the user wants to go on. */
  async canLeave(): Promise<boolean> {
    if (this.forceLeave) return true;
    // A refusal rejects here, so the clearing of files and the event below are reached only when
    // the user really gives up the changes, or has made none.
    if (this.hasDataChanged()) await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));

    // the user may come back to the form, as another tab of the app only hides it
    this.destroyRef.onDestroy(() => CoreFileUploader.clearTmpFiles(this.attachments));
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, this.siteId);
    return true;
  }

  async save(): Promise<void> {
    const { workshop, isSaving, loaded } = this;
    // a second tap may come before the dialog that blocks the screen
    if (!workshop || !loaded || isSaving) return;
    // Nothing was changed, so nothing is sent, not even when the untouched form would fail the
    // check below.
    if (!this.hasDataChanged()) return this.leaveWithoutCheck();

    const problem = this.findProblem();
    if (problem) return void CoreDomUtils.showAlertTranslated('core.notice', problem);

    this.isSaving = true;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      await this.send(workshop);
      await this.leaveWithoutCheck();
    } catch (error) {
      // what the user has written stays on the page
      void CoreDomUtils.showErrorModalDefault(error, 'Cannot save submission');
    } finally {
      // Allows another try after a failure, as the page stays open then.
      this.isSaving = false;
      void modal.dismiss();
    }
  }

  /** Answers whether the user may be here. */
  private async load(workshop: AddonModWorkshopWorkshop, access: AddonModWorkshopAccess): Promise<boolean> {
    const { submissiontypetext: text, submissiontypefile: file, coursemodule: cmId } = workshop;
    const { submissionId, siteId } = this;
    this.textAvailable = text !== SubmissionType.SUBMISSION_TYPE_DISABLED;
    this.textRequired = text === SubmissionType.SUBMISSION_TYPE_REQUIRED;
    this.fileAvailable = file !== SubmissionType.SUBMISSION_TYPE_DISABLED;
    this.fileRequired = file === SubmissionType.SUBMISSION_TYPE_REQUIRED;
    // Creating and changing have permissions of their own, each on top of cansubmit: id 0 needs
    // creatingsubmissionallowed, while id 12 needs modifyingsubmissionallowed. This is decided
    // before anything is read.
    if (!access.cansubmit || !(submissionId ? access.modifyingsubmissionallowed : access.creatingsubmissionallowed))
      return false;

    const [submission, actions] = await Promise.all([
      submissionId ? this.readSubmission(workshop.id, cmId) : undefined,
      AddonModWorkshopOffline.getSubmissions(workshop.id, siteId),
    ]);
    // Only the author may edit. A new submission has nothing to compare and passes.
    if (submission && submission.authorid !== CoreSites.getCurrentSiteUserId()) return false;

    const offline = AddonModWorkshopHelper.getActionsOn(submissionId, actions, true);
    // readSubmission has set the flag by now, and this can only add to it. A change that waits for
    // an existing submission may itself have begun with filtered texts, so one such change is
    // enough. A new submission that only waits on the device leaves the flag false, as the site
    // never had a text to filter.
    this.isFiltered ||= !!submission && offline.length > 0;
    const shown = (this.submission = await AddonModWorkshopHelper.applyOfflineData(submission, offline));
    // Neither the site nor the device has anything, so the form and the original keep their empty
    // values.
    if (!shown) return true;
    const { content = '', attachmentfiles = [] } = shown;
    // The field holds plain text: "A &amp; B" is shown as "A & B". The original gets the decoded
    // title too, or an untouched form would seem changed.
    const title = CoreTextUtils.decodeHTML(shown.title);
    this.attachments = attachmentfiles;
    // The list is copied because attachments is the very array that was read. Without the copy, a
    // file added to it in place would also appear in the original, and the change would go
    // unnoticed.
    this.original = { title, content, files: [...attachmentfiles] };
    this.editForm.setValue({ title, content });
    return true;
  }

  /**
   * The submission as it was written, and is now, if the site can be asked: what filters have made of its text must not
   * be saved.
   */
  private async readSubmission(workshopId: number, cmId: number): Promise<AddonModWorkshopSubmissionData> {
    // The first reading has to succeed, while a failure of the second only leaves written
    // undefined.
    const [submission, written] = await Promise.all([
      AddonModWorkshopHelper.getSubmissionById(workshopId, this.submissionId, { cmId }),
      CoreUtils.ignoreErrors(
        AddonModWorkshop.getSubmission(workshopId, this.submissionId, {
          cmId,
          readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN,
        }),
      ),
    ]);
    // Without the written text the form begins with the first reading, and send then passes this
    // on as mustWait, so that the work goes through the device instead of straight to the site.
    this.isFiltered = !written;
    return written ?? submission;
  }

  private hasDataChanged(): boolean {
    const { loaded, original, textAvailable, fileAvailable, attachments } = this;
    const { title, content } = this.editForm.getRawValue();
    // Until the form is filled in, there is nothing of the user's to lose, and leaving asks
    // nothing.
    if (!loaded) return false;
    // Text or files that the workshop doesn't take are not compared, as send leaves them out
    // anyway.
    return (
      title !== original.title ||
      (textAvailable && !isSameText(original.content, content)) ||
      (fileAvailable && !hasSameFiles(attachments, original.files))
    );
  }

  /** Answers the key of what is missing. */
  private findProblem(): string | undefined {
    const { title, content } = this.editForm.getRawValue();
    // Checked first, so when title and content are both missing, the user hears of the title.
    if (!title) return 'addon.mod_workshop.submissionrequiredtitle';
    const hasText = this.textAvailable && !CoreTextUtils.htmlIsBlank(content ?? '');
    const hasFiles = this.fileAvailable && this.attachments.length > 0;
    // The last part matters when both kinds are optional: a text alone or a file alone will do,
    // but neither is incomplete. If the text is required, a file alone is not enough.
    const isIncomplete = (this.textRequired && !hasText) || (this.fileRequired && !hasFiles) || !(hasText || hasFiles);
    return isIncomplete ? 'addon.mod_workshop.submissionrequiredcontent' : undefined;
  }

  private async send(workshop: AddonModWorkshopWorkshop): Promise<void> {
    const { submissionId, submission, fileAvailable, textAvailable, attachments, siteId } = this;
    const { title, content } = this.editForm.getRawValue();
    // Uses the content files of the version that load has kept. A new submission has none, and a
    // workshop without text gets an empty string whatever the form holds.
    const text = textAvailable ? CoreTextUtils.restorePluginfileUrls(content ?? '', submission?.contentfiles) : '';
    const savedId = await saveSubmission({
      workshop,
      submissionId,
      title,
      content: CoreTextUtils.formatHtmlLines(text),
      files: fileAvailable ? attachments : [],
      takesFiles: fileAvailable,
      mustWait: this.isFiltered,
      siteId,
    });

    // savedId is false when the work waits on the device, which tells the listeners that it was
    // not sent online.
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, !!savedId, siteId);
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'workshop' });
    // Spreading false adds nothing: an id of 7 gives both ids, while work that waits gives the
    // workshop's id alone.
    CoreEvents.trigger(
      ADDON_MOD_WORKSHOP_SUBMISSION_CHANGED,
      { workshopId: workshop.id, ...(savedId && { submissionId: savedId }) },
      siteId,
    );
    // Comes last, as a rejected save has to leave the files in place for the next try.
    CoreFileUploader.clearTmpFiles(attachments);
  }

  private async logView({ id, name, coursemodule }: AddonModWorkshopWorkshop): Promise<void> {
    const { submissionId } = this;
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: submissionId ? 'mod_workshop_update_submission' : 'mod_workshop_add_submission',
      name,
      data: { id, submissionid: submissionId, category: 'workshop' },
      url: `/mod/workshop/submission.php?cmid=${coursemodule}&id=${submissionId}&edit=on`,
    });
  }

  private async leaveWithoutCheck(): Promise<void> {
    // Has to be set before navigating, because canLeave is asked on the way out.
    this.forceLeave = true;
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }
}
