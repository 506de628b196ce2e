import { Component, EventEmitter, Input, Output } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isNotOff, isOn } from '@/core/directives/flags';

/** Shows whether something is on this device, with a button to download or refresh it. */
@Component({ selector: 'core-download-refresh', templateUrl: './download-refresh.html', styleUrl: './download-refresh.scss', standalone: false })
export class CoreDownloadRefreshComponent {
  /** A download status of `CoreConstants`. */
  @Input() status?: string;
  /** Key of the label that replaces the one of the status. */
  @Input() statusTranslatable?: string;
  @Input({ transform: isOn }) enabled = false;
  /** Whether the status is still being found out. */
  @Input({ transform: isNotOff }) loading = true;
  /** Without effect. Templates of sites may set it. */
  @Input() size?: unknown;
  /** Whether what is downloaded is known to be the latest. */
  @Input({ transform: isOn }) canTrustDownload = false;

  /** Whether to refresh, and not to download for the first time. */
  @Output() readonly action = new EventEmitter<boolean>();

  readonly statuses = CoreConstants;

  download(event: Event, refresh: boolean): void {
    event.preventDefault();
    event.stopPropagation(); // the row around opens when it is tapped
    this.action.emit(refresh);
  }
}
