import { Component, Input } from '@angular/core';
import { PopoverController } from '@/core/singletons';

export interface AddonModDataActionsMenuItem {
  /** Translation key of the text. */
  text: string;
  icon: string;
  action(): void;
}

/** Menu with the actions for an entry. */
@Component({ selector: 'addon-mod-data-actionsmenu', templateUrl: './actionsmenu.html', standalone: false })
export class AddonModDataActionsMenuComponent {
  @Input() items: AddonModDataActionsMenuItem[] = [];

  async onItemClick({ action }: AddonModDataActionsMenuItem): Promise<void> {
    action();
    await PopoverController.dismiss();
  }
}
