import { Directive, Input } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { SafeUrl } from '@angular/platform-browser';

@Directive({ selector: '[core-link]', standalone: false })
export class CoreLinkDirective {
  @Input() href?: string | SafeUrl | null;
  @Input({ transform: isOn }) capture = false;
  @Input() inApp?: unknown;
  @Input() autoLogin: boolean | string = true;
  @Input({ transform: isNotOff }) showBrowserWarning = true;
}
