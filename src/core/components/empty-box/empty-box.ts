import { Component, HostBinding, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';

/** Tells that there is nothing to show, or nothing chosen yet. */
@Component({ selector: 'core-empty-box', templateUrl: './empty-box.html', styleUrl: './empty-box.scss', standalone: false })
export class CoreEmptyBoxComponent {
  @Input() message?: string | null = '';
  @Input({ transform: isOn }) @HostBinding('class.dimmed') dimmed = false;
  @Input() icon?: string;
  /** Address of an image, for when there is no icon. */
  @Input() image?: string;
  /** Without effect. Templates of sites may set it. */
  @Input() flipIconRtl?: unknown;
  /** Without effect. Templates of sites may set it. */
  @Input() inline?: unknown;
}
