import { Directive, ElementRef, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';

/**
 * Gives a back button a page to go to when there is no earlier one. That happens after a reload, or when a link has
 * opened the page.
 */
@Directive({ selector: 'ion-back-button', standalone: false })
export class CoreBackButtonDirective implements OnInit {
  private readonly button = inject(IonBackButton);
  private readonly route = inject(ActivatedRoute);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    // in a split view, the list is beside the page
    if (this.button.defaultHref !== undefined || this.element.closest('core-split-view')) return;
    const path = CoreNavigator.getPathAbove(this.route);
    if (path) this.button.defaultHref = path;
  }
}
