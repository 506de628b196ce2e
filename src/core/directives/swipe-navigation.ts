import { Directive } from '@angular/core';

@Directive({ selector: 'ion-content[core-swipe-navigation]', standalone: false })
export class CoreSwipeNavigationDirective {}
