import { Component, type OnInit } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';

/** Creates the main menu again, for example after a change of the language. */
@Component({
  selector: 'page-core-mainmenu-reload',
  template: '<ion-content><core-loading></core-loading></ion-content>',
  standalone: false,
})
export class CoreMainMenuReloadPage implements OnInit {
  ngOnInit(): void {
    void CoreNavigator.navigate('/main', { reset: true });
  }
}
