import { Component, Input, type OnInit } from '@angular/core';
import type { CoreUserSupportConfig } from '@/core/classes/support/support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';

/** Helps people who have tried too often. The text is what the page puts inside. */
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
