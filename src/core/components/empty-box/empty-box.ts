import { Component, HostBinding, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';

/** Says that there is nothing to show, or that nothing is selected yet. */
@Component({
  selector: 'core-empty-box',
  templateUrl: './empty-box.html',
  styleUrl: './empty-box.scss',
  standalone: false,
})
export class CoreEmptyBoxComponent {
  @Input() message?: string | null = '';
  @Input({ transform: isOn }) @HostBinding('class.dimmed') dimmed = false;
  @Input() icon?: string;
  /** Address of an image. Only shown when there is no icon. */
  @Input() image?: string;
  /** Has no effect, but templates of site plugins may set it. */
  @Input() flipIconRtl?: unknown;
  /** Has no effect, but templates of site plugins may set it. */
  @Input() inline?: unknown;
}
