/*
 * Takes a text and its display settings as inputs, closes the modal that shows it, and copies the
 * text. The methods read no input but `content`.
 */
import { Component, Input } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ModalController } from '@/core/singletons';

/** Shows a long text in a modal. */
@Component({ selector: 'core-viewer-text', templateUrl: './text.html', standalone: false })
export class CoreViewerTextComponent {
  @Input() title?: string;
  @Input() content?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() filter?: boolean;
  @Input() contextLevel?: string;
  @Input() instanceId?: number;
  @Input() courseId?: number;
  @Input() displayCopyButton?: boolean;

  closeModal(): void {
    void ModalController.dismiss();
  }

  /**
   * Copies what `cleanTags` makes of the content, not the content as given. Nobody waits for the
   * result.
   */
  copyText(): void {
    void CoreUtils.copyToClipboard(CoreTextUtils.cleanTags(this.content, { trim: true }));
  }
}
