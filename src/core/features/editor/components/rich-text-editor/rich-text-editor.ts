import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { FormControl } from '@angular/forms';

/** The field for formatted text: a page to write on with a toolbar, or the HTML itself. */
@Component({ selector: 'core-rich-text-editor', templateUrl: './rich-text-editor.html', styleUrl: './rich-text-editor.scss', standalone: false })
export class CoreEditorRichTextEditorComponent {
  /** Holds the HTML; null when there is no text. */
  @Input() control?: FormControl<string | null | undefined>;
  @Input() placeholder = '';
  @Input() name = 'core-rich-text-editor';
  /** To whom the pictures of the text belong on the device. */
  @Input() component?: string;
  @Input() componentId?: number | string;
  /** Whether to keep drafts: yes, unless it says no. */
  @Input() autoSave?: boolean | string;
  // What tells drafts apart.
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() elementId?: string;
  @Input() draftExtraParams?: Record<string, unknown>;

  /** The HTML after each change. */
  @Output() readonly contentChanged = new EventEmitter<string | null | undefined>();
}
