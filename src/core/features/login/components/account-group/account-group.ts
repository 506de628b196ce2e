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
  /** The account in use, when it is on this site. It stands first and does nothing. */
  @Input() currentAccount?: CoreSiteBasicInfo;
  @Input() showDelete = false;
  /** What a page adds below each name, and at the end of the row in place of the rest. Both get the account. A tap on the row does nothing then. */
  @Input() details?: TemplateRef<{ $implicit: CoreSiteBasicInfo }>;
  @Input() actions?: TemplateRef<{ $implicit: CoreSiteBasicInfo }>;

  @Output() readonly accountOpen = new EventEmitter<CoreLoginAccountEvent>();
  @Output() readonly accountDelete = new EventEmitter<CoreLoginAccountEvent>();

  /** Any account of the site. */
  get site(): CoreSiteBasicInfo | undefined {
    return this.currentAccount ?? this.accounts[0];
  }
}
