import { Component, Input } from '@angular/core';
import { isOn } from '@/core/directives/flags';

/** The tooltip of an element in the site's HTML, which is shown in a popover. */
@Component({
  selector: 'core-bs-tooltip',
  template: `
    <ion-item lines="none">
      <ion-label class="ion-text-wrap">
        @if (html) {
          <p [innerHTML]="content"></p>
        } @else {
          <p>{{ content }}</p>
        }
      </ion-label>
    </ion-item>
  `,
  standalone: false,
})
export class CoreBSTooltipComponent {
  @Input() content = '';
  @Input({ transform: isOn }) html = false;
}
