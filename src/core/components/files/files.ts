import { Component, type DoCheck, inject, Input, type IterableDiffer, IterableDiffers } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreUtils } from '@/core/services/utils';

/** A list of attached files. */
@Component({ selector: 'core-files', templateUrl: './files.html', standalone: false })
export class CoreFilesComponent implements DoCheck {
  /** The files. Those with an `embedType` are not listed, as they are shown elsewhere. */
  @Input() files?: (CoreFileEntry & { embedType?: string })[] = [];
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: isOn }) alwaysDownload = false;
  @Input({ transform: isOn }) canDownload = true;
  @Input({ transform: isOn }) showSize = true;
  @Input({ transform: isOn }) showTime = true;
  /** Whether pictures, sounds and videos are also shown or played in the list. */
  @Input({ transform: isOn }) showInline = false;
  /** Texts below the files, in the same order. */
  @Input() extraHtml?: string[];

  contentText = '';
  readonly isFileEntry = CoreUtils.isFileEntry;
  private readonly differ: IterableDiffer<CoreFileEntry> = inject(IterableDiffers).find([]).create();

  ngDoCheck(): void {
    if (!this.showInline || !this.files || !this.differ.diff(this.files)) return;
    const embedded = this.files.map((file) => CoreMimetypeUtils.getEmbeddedHtml(file)).filter((html) => html);
    this.contentText = embedded.map((html) => `<br>${html}`).join('');
  }
}
