import { type AfterViewInit, Component, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { isBareAttribute } from '@/core/directives/flags';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';

/** Marks the label of a field that has to be filled in. */
@Component({
  selector: '[core-mark-required]',
  template: `
    <ng-content></ng-content>
    @if (coreMarkRequired) {
      <ion-icon
        class="core-input-required-asterisk"
        name="fas-circle-exclamation"
        color="danger"
        [attr.aria-label]="requiredLabel"
      ></ion-icon>
    }
  `,
  styles: 'ion-icon { margin-inline-start: 4px; font-size: 0.8em; vertical-align: baseline; }',
  standalone: false,
})
export class CoreMarkRequiredComponent implements OnInit, AfterViewInit {
  @Input('core-mark-required') coreMarkRequired: unknown = true;

  readonly requiredLabel: string = Translate.instant('core.required');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly isBare = isBareAttribute('core-mark-required');

  ngOnInit(): void {
    this.coreMarkRequired = this.isBare || CoreUtils.isTrueOrOne(this.coreMarkRequired);
  }

  ngAfterViewInit(): void {
    const label = this.element.getAttribute('aria-label');
    const suffix = ` ${this.requiredLabel}`;
    if (this.coreMarkRequired) {
      const text = label || CoreTextUtils.cleanTags(this.element.innerHTML, { singleLine: true });
      if (text) this.element.setAttribute('aria-label', text + suffix);
    } else if (label) {
      this.element.setAttribute('aria-label', label.replace(suffix, ''));
    }
  }
}
