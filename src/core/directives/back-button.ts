import { Directive, ElementRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';

/** Gives back buttons somewhere to go when there is no page below theirs: after a reload, or behind a link. */
@Directive({ selector: 'ion-back-button', standalone: false })
export class CoreBackButtonDirective implements OnInit {
  private readonly button = inject(IonBackButton);
  private readonly route = inject(ActivatedRoute);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    if (this.button.defaultHref !== undefined || this.element.closest('core-split-view')) return; // the list stands beside it
    const path = CoreNavigator.getPathAbove(this.route);
    if (path) this.button.defaultHref = path;
  }
}
