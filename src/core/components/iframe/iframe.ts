import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';

@Component({ selector: 'core-iframe', template: '<ng-content></ng-content>', standalone: false })
export class CoreIframeComponent {
  @Input() src?: string | null;
  @Input() id?: string;
  @Input() iframeWidth?: string | number;
  @Input() iframeHeight?: string | number;
  @Input({ transform: isOn }) allowFullscreen = false;
  @Input({ transform: isOn }) showFullscreenOnToolbar = false;
  @Input({ transform: isOn }) autoFullscreenOnRotate = false;
  @Input({ transform: isNotOff }) allowAutoLogin = true;

  @Output() readonly loaded = new EventEmitter<HTMLIFrameElement>();

  toggleFullscreen!: (enable?: boolean, notifyIframe?: boolean) => void;
}
