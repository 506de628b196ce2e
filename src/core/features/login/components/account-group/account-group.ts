import { Component, EventEmitter, Input, Output, type TemplateRef } from '@angular/core';
import type { CoreSiteBasicInfo } from '@/core/services/sites';
import { CoreSharedModule } from '@/core/shared.module';
import type { CoreLoginAccount } from '../../types';

export interface CoreLoginAccountEvent {
  event: Event;
  account: CoreLoginAccount;
}

/** The accounts on one site. */
@Component({
  selector: 'core-login-account-group',
  templateUrl: './account-group.html',
  styleUrl: './account-group.scss',
  imports: [CoreSharedModule],
})
export class CoreLoginAccountGroupComponent {
  @Input({ required: true }) accounts: CoreLoginAccount[] = [];
  /** The current account, if it is on this site. It is the first row, and can't be tapped. */
  @Input() currentAccount?: CoreSiteBasicInfo;
  @Input() showDelete = false;
  /**
   * Templates that a page can add to each row: `details` below the name, and `actions` at the end of the row. Both get
   * the account. With `actions`, a tap on the row itself has no effect.
   */
  @Input() details?: TemplateRef<{ $implicit: CoreSiteBasicInfo }>;
  @Input() actions?: TemplateRef<{ $implicit: CoreSiteBasicInfo }>;

  @Output() readonly accountOpen = new EventEmitter<CoreLoginAccountEvent>();
  @Output() readonly accountDelete = new EventEmitter<CoreLoginAccountEvent>();

  /** Any account of the site. */
  get site(): CoreSiteBasicInfo | undefined {
    return this.currentAccount ?? this.accounts[0];
  }
}
