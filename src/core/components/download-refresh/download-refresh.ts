import { Component, EventEmitter, Input, Output } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isNotOff, isOn } from '@/core/directives/flags';

/** Shows whether something is downloaded, with a button to download it or to refresh the download. */
@Component({
  selector: 'core-download-refresh',
  templateUrl: './download-refresh.html',
  styleUrl: './download-refresh.scss',
  standalone: false,
})
export class CoreDownloadRefreshComponent {
  /** A download status of `CoreConstants`. */
  @Input() status?: string;
  /** Key of a label that replaces the one for the status. */
  @Input() statusTranslatable?: string;
  @Input({ transform: isOn }) enabled = false;
  /** Whether the status is not known yet. */
  @Input({ transform: isNotOff }) loading = true;
  /** Has no effect, but templates of site plugins may set it. */
  @Input() size?: unknown;
  /** Whether it is certain that the downloaded version is the newest one. */
  @Input({ transform: isOn }) canTrustDownload = false;

  /** Emits true to refresh a download, and false to download for the first time. */
  @Output() readonly action = new EventEmitter<boolean>();

  readonly statuses = CoreConstants;

  download(event: Event, refresh: boolean): void {
    event.preventDefault();
    // otherwise the row around the button would open
    event.stopPropagation();
    this.action.emit(refresh);
  }
}
