import { Component, inject, Input, type OnInit } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreUserHelper } from '@/core/features/user/services/user-helper';
import type { CoreUserTourDirectiveOptions } from '@/core/features/usertours/types';
import { IonRouterOutlet } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreMainMenuUserMenuTourComponent } from '../user-menu-tour/user-menu-tour';
import { CoreMainMenuUserMenuComponent } from '../user-menu/user-menu';

/** The picture of the user. It opens the menu with everything about the account. */
@Component({
  selector: 'core-user-menu-button',
  templateUrl: './user-menu-button.html',
  styleUrl: './user-menu-button.scss',
  standalone: false,
})
export class CoreMainMenuUserButtonComponent implements OnInit {
  /** Whether the button is also shown on pages that were opened from another page. */
  @Input({ transform: isOn }) alwaysShow = false;

  isMainScreen = false;
  readonly siteInfo = CoreSites.getRequiredCurrentSite().getInfo();
  /** Part of the accessible name, as people who use voice control say the text that they see. */
  readonly initials = CoreUserHelper.getUserInitials(this.siteInfo ?? {});
  readonly userTour: CoreUserTourDirectiveOptions = {
    id: 'user-menu',
    component: CoreMainMenuUserMenuTourComponent,
    alignment: 'start',
    /** Read when the tour is shown, as the device may be turned before. */
    get side() {
      return CoreScreen.isMobile ? 'start' : 'end';
    },
  };

  private readonly outlet = inject(IonRouterOutlet, { optional: true });

  ngOnInit(): void {
    this.isMainScreen = !this.outlet?.canGoBack();
  }

  openUserMenu(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    void CoreDomUtils.openSideModal({ component: CoreMainMenuUserMenuComponent });
  }
}
