import { type AfterViewInit, Directive, ElementRef, inject, Input, NgModule, type OnDestroy } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { EditorDraft, type EditorDraftKey } from '../classes/editor-draft';
import { toDrafted } from '../classes/title-field';

/**
 * Keeps what is written into an `ion-textarea` as editors do it: until its form is sent or cancelled. The system may end
 * the app before that.
 */
@Directive({ selector: 'ion-textarea[core-draft]', standalone: false })
export class CoreEditorDraftDirective implements AfterViewInit, OnDestroy {
  @Input({ alias: 'core-draft', required: true }) key!: EditorDraftKey;

  private readonly element = inject<ElementRef<HTMLIonTextareaElement>>(ElementRef).nativeElement;
  private draft?: EditorDraft;
  private isDestroyed = false;

  async ngAfterViewInit(): Promise<void> {
    await CoreUtils.nextTick(); // until the form has set the text
    if (this.isDestroyed) return;
    const { value } = this.element;
    this.draft = new EditorDraft(toDrafted(this.element), this.key, value, value);
    await this.draft.start();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.draft?.off();
  }
}

@NgModule({ declarations: [CoreEditorDraftDirective], exports: [CoreEditorDraftDirective] })
export class CoreEditorDraftModule {}
