import { type AfterViewInit, Directive, ElementRef, inject, Input } from '@angular/core';
import { Translate } from '@/core/singletons';

/** Names a search field and its button for screen readers. Ionic 9.0.5 does so in English only. */
@Directive({ selector: 'ion-searchbar', standalone: false })
export class CoreSearchbarDirective implements AfterViewInit {
  @Input() placeholder?: string;

  private readonly element = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef).nativeElement;

  async ngAfterViewInit(): Promise<void> {
    const input = await this.element.getInputElement();
    input.ariaLabel = this.placeholder || Translate.instant('core.search');
    const clear = this.element.querySelector('.searchbar-clear-button');
    if (clear) clear.ariaLabel = Translate.instant('core.clearsearch');
  }
}
