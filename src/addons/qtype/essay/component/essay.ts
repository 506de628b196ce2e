/*
 * Prepares an essay question for its template: a form control for the text and a working list for
 * the files. The question is parsed first in init, then the control is made from its textarea, and
 * the files come last, as they may have to be read from the device. The finished list goes into
 * the file session under the component and the question, which is where the code that stores
 * attachments looks for it.
 */
import { ChangeDetectorRef, Component, inject, NgModule } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { ATTACHMENTS_OFFLINE, parseStoredFiles } from '../attachments';

/** A longer text, files, or both. */
@Component({ selector: 'addon-qtype-essay', templateUrl: './essay.html', styleUrl: './essay.scss', standalone: false })
export class AddonQtypeEssayComponent extends CoreQuestionBaseComponent {
  formControl?: FormControl<string | null | undefined>;
  /** What the user works on; the handler sees the same list. */
  attachments?: CoreFileEntry[];
  /** Whether the site tells which files belong to the answer. */
  uploadFilesSupported = false;
  /** Not on older sites: there, the files that an answer has stay with it. */
  readonly canDeleteFiles = CoreFileUploader.canDeleteDraftFilesInSite();

  private readonly changeDetector = inject(ChangeDetectorRef);

  constructor() {
    super('AddonQtypeEssayComponent');
  }

  /** Whether there is an answer to read, not one to write. */
  get isReadOnly(): boolean {
    // A review is always for reading. Otherwise it takes a missing textarea and either inline text
    // or no attachments: a question that wants files alone has no textarea, but can still be
    // worked on.
    const { textarea, hasInlineText, allowsAttachments } = this.question!;
    return !!this.review || (!textarea && (!!hasInlineText || !allowsAttachments));
  }

  override async init(): Promise<void> {
    const question = this.question!;
    // Only undefined counts as not supported; an empty list means that the site does tell, and
    // that there are no files yet.
    this.uploadFilesSupported = question.responsefileareas !== undefined;
    this.initEssayComponent(this.review);
    this.formControl = new FormControl(question.textarea?.text);
    if (question.allowsAttachments && this.uploadFilesSupported && !this.review) await this.loadAttachments(question);
  }

  private async loadAttachments(question: CoreQuestionRecord): Promise<void> {
    // Set before anything is awaited and cleared after setFiles, so that false again means the
    // list is in the session.
    question.attachmentsPending = true;
    const { component = '', componentId = -1, offlineEnabled } = this;
    const stored = question.localAnswers?.[ATTACHMENTS_OFFLINE];
    if (offlineEnabled && stored) {
      // With one file online and two on the device, the list has three entries, the online one
      // first. With offline at 0 the device isn't asked at all.
      const { online, offline } = parseStoredFiles(stored);
      // if the files are gone from the device, the others are still shown
      const local = offline
        ? await CoreQuestionHelper.getStoredQuestionFiles(question, component, componentId).catch(() => [])
        : [];
      this.attachments = [...online, ...local];
    } else {
      // A list of its own, so that adding or removing files leaves the site's list as it was;
      // sendAttachments compares the two to find what was removed.
      this.attachments = [...CoreQuestionHelper.getResponseFileAreaFiles(question, 'attachments')];
    }
    CoreFileSession.setFiles(component, CoreQuestion.getQuestionComponentId(question, componentId), this.attachments);
    question.attachmentsPending = false;
    // The files may arrive after the view was last checked, so Angular has to be told to look
    // again.
    this.changeDetector.markForCheck();
  }

  /**
   * Templates reach only members of the class, so the helper is made one.
   */
  protected readonly notNull = CoreUtils.notNullOrUndefined;
}

@NgModule({
  imports: [CoreSharedModule, CoreQuestionComponentsModule, CoreEditorComponentsModule],
  declarations: [AddonQtypeEssayComponent],
})
export class AddonQtypeEssayComponentsModule {}
