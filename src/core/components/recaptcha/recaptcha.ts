import { Component, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';

@Component({ selector: 'core-recaptcha', template: '<ng-content></ng-content>', standalone: false })
export class CoreRecaptchaComponent {
  @Input() model: Record<string, unknown> = {};
  @Input() modelValueName = 'recaptcharesponse';
  @Input() publicKey?: string;
  @Input() siteUrl?: string;
  @Input({ transform: isOn }) showRequiredError = false;

  expireRecaptchaAnswer!: () => void;
}
