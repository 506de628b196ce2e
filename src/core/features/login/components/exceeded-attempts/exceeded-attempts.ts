import { Component, Input, type OnInit } from '@angular/core';
import type { CoreUserSupportConfig } from '@/core/classes/support/support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';

/** Help for people who have tried to log in too often. The page puts the text inside the element. */
@Component({
  selector: 'core-login-exceeded-attempts',
  templateUrl: './exceeded-attempts.html',
  styleUrl: './exceeded-attempts.scss',
  standalone: false,
})
export class CoreLoginExceededAttemptsComponent implements OnInit {
  @Input({ required: true }) supportConfig!: CoreUserSupportConfig;
  @Input() supportSubject?: string;

  canContactSupport = false;

  ngOnInit(): void {
    this.canContactSupport = this.supportConfig.canContactSupport();
  }

  async contactSupport(): Promise<void> {
    await CoreUserSupport.contact({ supportConfig: this.supportConfig, subject: this.supportSubject });
  }
}
